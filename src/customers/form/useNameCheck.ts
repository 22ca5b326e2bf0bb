import type { ComputedRef } from 'vue'
import { $mMessage, t } from '@/foundation'
import { confirmed, toastOnError } from '@/foundation/kit'
import { checkCompanyName, claimFromPool } from '../customers.api'
import type { Company } from '../customers.types'

/**
 * Checks with the service whether a new customer's name exists already. `claimed` is called with a customer whom the
 * user has claimed from the public pool instead.
 */
export function useNameCheck(company: ComputedRef<Company>, claimed: (found: Company) => void) {
  // The name of a customer in the pool whom the user didn't want to claim: he isn't asked about this name again.
  let declined = ''
  let onlyAlike = false
  // Checks that are under way, by name: leaving the field and saving both check, but the user is asked once.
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
      // The user has typed another name meanwhile: the result for that one counts.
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
    /** The last check has only found a similar name: the customer can be saved after the warning. */
    onlyAlike: () => onlyAlike,
    /** Whether the user has just declined to claim this customer; the next save may ask again. */
    takeDecline() {
      const hasDeclined = !!declined && declined === current()
      declined = ''
      return hasDeclined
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
