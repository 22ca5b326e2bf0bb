import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'
import type { Company, SaveAnswer } from '../customers.types'

/** Shows texts of the service, each in its own line. */
function showTexts(title: string, lines: string[]) {
  const list = lines.map((line) => h('div', line))
  ElMessageBox.alert(h('div', { style: 'max-height: 460px; overflow: auto' }, list), t(title)).catch(() => {})
}

/** Asks whether a new name means another customer (true) or a correction (false). Undefined if the user cancels. */
export function askIfNextCustomer(former: string): Promise<boolean | undefined> {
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

/**
 * Shows the service's answer to a new customer, and returns whether he was stored. `declined` tells whether the user
 * has just chosen to leave him in the public pool.
 */
export async function showSaveResult(
  answer: SaveAnswer,
  declined: () => boolean,
  claim: (found: Company) => Promise<unknown>,
): Promise<boolean> {
  // Some services leave `contactfials` out if no contact was refused: the customer is stored all the same.
  const { code, msg = '', digest = '', contactfials = [] } = answer
  if (code === 7 && contactfials.length) showTexts('保存客户结果', [digest, ...contactfials])
  else if (code === 7) $tmMessage(digest || t('保存成功'))
  else if (code === 1) showTexts('客户联系人全部不符合规则', contactfials)
  else if (code !== 3 && msg) $tmMessage(msg, 'error')
  else if (code === 3 && declined()) $mMessage('客户在公海中，尚未领取，资料未保存', 'warning')
  else if (code === 3 && (await confirmed(t('客户已存在公海中，需要立即领取吗？')))) await claim(answer.company)
  return code === 7
}
