import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { confirmed, ignoreEarlyKeys } from '@/foundation/kit'
import type { Company, SaveAnswer } from '../customers.types'

/** The service's texts, a line each, as text. */
function tell(title: string, lines: string[]) {
  const list = lines.map((line) => h('div', line))
  ignoreEarlyKeys()
  ElMessageBox.alert(h('div', { style: 'max-height: 460px; overflow: auto' }, list), t(title)).catch(() => {})
}

/** Whether another name in the form of a customer just added means the next one; undefined if the user won't say. */
export function meansNext(former: string): Promise<boolean | undefined> {
  ignoreEarlyKeys()
  return ElMessageBox.confirm(
    t('客户“{}”已保存，现在公司名不同了。要另存为新客户（没有重填的地址、电话等留空），还是改名？', former),
    t('提示'),
    {
      type: 'warning',
      confirmButtonText: t('另存为新客户'),
      cancelButtonText: t('改名'),
      distinguishCancelAndClose: true,
      closeOnHashChange: false,
    },
  ).then(
    () => true,
    (answer) => (answer === 'cancel' ? false : undefined),
  )
}

/** Tells what became of a new customer; true once he is stored. `declined`: the user has just left him in the pool. */
export async function isCreated(
  answer: SaveAnswer,
  declined: () => boolean,
  claim: (found: Company) => Promise<unknown>,
): Promise<boolean> {
  const { code, msg = '', digest = '', contactfials } = answer
  if (code === 7 && contactfials.length) tell('保存客户结果', [digest, ...contactfials])
  else if (code === 7) $tmMessage(digest || t('保存成功'))
  else if (code === 1) tell('客户联系人全部不符合规则', contactfials)
  else if (code !== 3 && msg) $tmMessage(msg, 'error')
  else if (code === 3 && declined()) $mMessage('客户在公海中，尚未领取，资料未保存', 'warning')
  else if (code === 3 && (await confirmed(t('客户已存在公海中，需要立即领取吗？')))) await claim(answer.company)
  return code === 7
}
