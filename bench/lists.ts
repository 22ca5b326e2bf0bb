import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import '../src/foundation/theme.css'
import LongList from './LongList.vue'

createApp(LongList).mount('#app')
