import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import '../src/foundation/theme.css'
import EditorLines from './EditorLines.vue'
import LongList from './LongList.vue'
import SelectBench from './SelectBench.vue'

const { search } = location
createApp(search.includes('lines') ? EditorLines : search.includes('options') ? SelectBench : LongList).mount('#app')
