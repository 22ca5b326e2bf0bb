import { actions, done, refuse } from '../actions'
import { companies } from './records'

actions({
  'company/getCompanyFromOpensea'({ id, user }) {
    const company = companies.get(id) ?? refuse('客户不存在或已被删除')
    if (!company.isOpen) refuse('客户已被领取')
    companies.save({ id, isOpen: 0, user_id: user.id })
    return done()
  },
})
