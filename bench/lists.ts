/*
 * Mounts one test component, chosen by the query string.
 */
import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import '../src/foundation/theme.css'
import EditorLines from './EditorLines.vue'
import LongList from './LongList.vue'
import LongPaper from './LongPaper.vue'
import SelectBench from './SelectBench.vue'

const pages = { lines: EditorLines, options: SelectBench, paper: LongPaper }
/**
 * Any match within the query counts: `?options=20` gives SelectBench, while `?size=50` matches no
 * name and leaves LongList.
 */
const requested = Object.entries(pages).find(([name]) => location.search.includes(name))
createApp(requested?.[1] ?? LongList).mount('#app')
