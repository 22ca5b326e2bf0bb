/*
 * Adds two WeChat people, with user ids 3 and 0.
 */
import { wechatPeople } from '../wechat'

export function seedWechat() {
  wechatPeople.add({ name: '林晓彤', userId: 3 })
  wechatPeople.add({ name: '何静怡', userId: 0 })
}
