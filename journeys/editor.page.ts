import { createApp, h, ref } from 'vue'
import { configure } from '@/foundation/app/config'
import Editor from '@/foundation/kit/forms/Editor.vue'

configure({ baseurl: location.origin })

/** Two editors. The first one gets its content, and the user begins to type, before the editor has loaded. */
const first = ref()
const second = ref()
const files: string[] = []
const onFiles = (dropped: File[]) => void files.push(...dropped.map(({ name }) => name))
/** What a form notes as the stored text. */
const noted = ref('')
const onAfterEditorInit = () => void (noted.value = first.value.getContent())
createApp(() => [
  h(Editor, { ref: first, height: '300px', tooss: true, onFiles, onAfterEditorInit }),
  h(Editor, { ref: second, height: '200px', onAfterEditorInit: () => second.value.setContent('<p>second</p>') }),
]).mount('#piece')
const early = document.querySelector<HTMLTextAreaElement>('textarea')!
early.focus()
early.value = 'Hello! '
first.value.setContent('<p onclick="hit()">Dear {客户名},</p><script>hit()</script>')
first.value.insertContent('<div class="crm-email-sign">Lin</div>')
Object.assign(window, { first, second, files, noted })
