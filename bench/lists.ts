import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import '../src/foundation/theme.css'
import EditorLines from './EditorLines.vue'
import LongList from './LongList.vue'

createApp(location.search.includes('lines') ? EditorLines : LongList).mount('#app')
