import { actions, data, done, refuse } from '../actions'
import { companies } from '../customers/records'
import { companyLevels } from '../seed/organisation'

const nameOf = (name: unknown) => String(name ?? '').trim() || refuse('名称不能为空')

actions({
  'setting/addCompanyLevel'({ args, need }) {
    need(116)
    return data(companyLevels.save({ ...args, name: nameOf(args.name) }))
  },
  'setting/delCompanyLevel'({ id, need }) {
    need(116)
    if (companies.find(({ levelid }) => levelid === id)) refuse('还有客户属于此级别，不能删除')
    companyLevels.remove(id)
    return done()
  },
})
