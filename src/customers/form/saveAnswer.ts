import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'
import type { SaveAnswer } from '../customers.types'
import { claim } from './useNameCheck'

/** The service's texts, a line each, as text. */
function tell(title: string, lines: string[]) {
  const list = lines.map((line) => h('div', line))
  ElMessageBox.alert(h('div', { style: 'max-height: 460px; overflow: auto' }, list), t(title)).catch(() => {})
}

/** Tells what became of a new customer; true once he is stored. `declined`: the user has just left him in the pool. */
export async function isCreated(answer: SaveAnswer, declined: () => boolean): Promise<boolean> {
  const { code, msg = '', digest = '', contactfials } = answer
  if (code === 7 && contactfials.length) tell('保存客户结果', [digest, ...contactfials])
  else if (code === 7) $tmMessage(digest)
  else if (code === 1) tell('客户联系人全部不符合规则', contactfials)
  else if (code !== 3 && msg) $tmMessage(msg, 'error')
  else if (code === 3 && declined()) $mMessage('客户在公海中，尚未领取，资料未保存', 'warning')
  else if (code === 3 && (await confirmed(t('客户已存在公海中，需要立即领取吗？')))) await claim(answer.company.id)
  return code === 7
}
