import 'element-plus/dist/index.css'
import '@/foundation/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { loadTexts } from '@/foundation'
import { configure } from '@/foundation/app/config'
import WidgetBench from './WidgetBench.vue'

// Shows many shared components on one page, for trying them out: run `npx vite` and open /bench/widgets.html.
configure({ baseurl: new URLSearchParams(location.search).get('service') ?? '' })
await loadTexts()
createApp(WidgetBench).use(createPinia()).mount('#app')
