import { ref } from 'vue'
import { exportDownload } from '../../server/files'
import { $mMessage } from '../../util/toast'

/** An export command: `exporting` belongs to its button, a second click while a file is on its way does nothing. */
export function useExport() {
  const exporting = ref(false)

  async function exportFile(path: string, body?: unknown) {
    if (exporting.value) return
    exporting.value = true
    try {
      await exportDownload(path, body)
    } catch {
      $mMessage('导出失败，请重试', 'error')
    } finally {
      exporting.value = false
    }
  }

  return { exporting, exportFile }
}
