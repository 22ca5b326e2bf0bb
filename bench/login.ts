/*
 * Mounts the bare login form alone, without router or store.
 */
import 'element-plus/dist/index.css'
import { createApp } from 'vue'
import BareLogin from './BareLogin.vue'

createApp(BareLogin).mount('#app')
