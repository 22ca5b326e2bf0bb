import type { ComputedRef } from 'vue'
import { $mMessage, t } from '@/foundation'
import { confirmed, toastOnError } from '@/foundation/kit'
import { checkCompanyName, claimFromPool } from '../customers.api'
import type { Company } from '../customers.types'

/** The rule for a new customer's name: the service knows who has it already. `claimed` hears who was taken from the pool. */
export function useNameCheck(company: ComputedRef<Company>, claimed: (found: Company) => void) {
  // Who has declined a customer of the pool isn't asked for the same name again.
  let declined = ''
  let onlyAlike = false
  // Leaving the field and saving ask the same: the user answers once.
  const running = new Map<string, Promise<void>>()
  let newest = { name: '', result: Promise.resolve() }
  const current = () => company.value.name?.trim() ?? ''

  /** Claims a customer of the public pool; true once it is the user's own. */
  async function claim(found?: Company) {
    if (!found?.id || !(await claimFromPool(found.id)).ok) return false
    $mMessage('领取成功')
    claimed(found)
    return true
  }

  async function ask(name: string) {
    onlyAlike = false
    if (!name) throw new Error(t('请输入公司名称'))
    if (company.value.id || name === declined) return
    const reply = await toastOnError(checkCompanyName(name))
    if (current() !== name) {
      // What is found about the name that stands there now holds, not what was asked before.
      running.delete(name)
      return newest.name === name ? undefined : newest.result
    }
    if (!reply) throw new Error(t('获取数据失败'))
    const answer = reply.data
    if (!answer || answer.code === 1) return
    if (answer.code !== 3) {
      onlyAlike = answer.code === 4
      throw new Error(answer.msg)
    }
    if (!(await confirmed(answer.msg))) return void (declined = name)
    throw new Error((await claim(answer.company)) ? t('客户已领取，可在客户列表中查看') : answer.msg)
  }

  return {
    claim,
    /** The last check only warned: the name may be taken all the same. */
    onlyAlike: () => onlyAlike,
    /** Whether the user has just declined to claim this customer; the next save may ask again. */
    takeDecline() {
      const just = !!declined && declined === current()
      declined = ''
      return just
    },
    check() {
      const name = current()
      const result = running.get(name) ?? ask(name).finally(() => running.delete(name))
      running.set(name, result)
      newest = { name, result }
      return result
    },
  }
}
