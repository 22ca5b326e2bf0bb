/*
 * Mounts the bare tables alone, without router or store.
 */
import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import BareTables from './BareTables.vue'

createApp(BareTables).mount('#app')
