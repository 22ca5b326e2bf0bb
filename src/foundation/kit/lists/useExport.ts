import { ref } from 'vue'
import { exportDownload } from '../../server/files'
import { $mMessage } from '../../util/toast'

/**
 * An export command: `exporting` belongs to its button, a second click while a file is on its way does nothing.
 * `exportFile` says whether the file has come.
 */
export function useExport() {
  const exporting = ref(false)

  async function exportFile(path: string, body?: unknown) {
    if (exporting.value) return false
    exporting.value = true
    try {
      await exportDownload(path, body)
      return true
    } catch {
      $mMessage('导出失败，请重试', 'error')
      return false
    } finally {
      exporting.value = false
    }
  }

  return { exporting, exportFile }
}
