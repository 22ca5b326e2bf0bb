import dayjs from 'dayjs'
import { actions, data, done, refuse, type Call } from '../actions'
import { isKept, keepFileUntil, removeFile } from '../files'
import { holds } from '../lists'
import { ownRecord } from '../people'
import { idList, pageOf } from '../records'
import { trimmed } from '../texts'
import { now } from '../time'
import { bigFiles } from './records'

type StoredFile = (typeof bigFiles.rows)[number]

const fileRow = ({ id, ...file }: StoredFile) => ({ ...file, source_id: id })
/** Lets the link of a big file last for three months from now. */
function renewed({ id, url }: StoredFile) {
  const expireTime = dayjs().add(3, 'month').format('YYYY-MM-DD HH:mm:ss')
  keepFileUntil(url, expireTime)
  return fileRow(bigFiles.save({ id, expireTime }))
}
const ownFiles = (call: Call) => idList(call.args.ids).map((id) => ownRecord(call, bigFiles, id))

actions({
  'bigfile/getPageList'({ user, args }) {
    const wanted = idList(args.sourceids)
    const found = bigFiles
      .by('user_id', user.id)
      .filter(({ id, name }) => (wanted.length ? wanted.includes(id) : holds(args.keyword, name)))
      .toReversed()
    const key = args.sortby as 'createTime' | 'expireTime'
    const way = args.orderby === 'descending' ? -1 : 1
    if (args.sortby && args.orderby) found.sort((one, other) => way * one[key].localeCompare(other[key]))
    const { list, total } = pageOf(found, args)
    return data({ list: list.map(fileRow), total })
  },
  'bigfile/add'({ user, args: { name, url, size } }) {
    const existing = bigFiles.by('url', url).find(({ user_id }) => user_id === user.id)
    // Big files are deleted, by their date or by the user: a file that another record uses must not become one.
    if (!existing && isKept(url)) refuse('参数错误')
    const { id } = existing ?? bigFiles.add({ name, url, size, user_id: user.id, createTime: now(), expireTime: '' })
    return data(renewed(bigFiles.get(id)!))
  },
  'bigfile/resetExpireTime': (call) => data(ownFiles(call).map(renewed)),
  /** Deletes big files; links to them in sent mails lead nowhere from then on. */
  'bigfile/del'(call) {
    for (const { id, url } of ownFiles(call)) {
      bigFiles.remove(id)
      removeFile(url)
    }
    return done()
  },
  'bigfile/rename'(call) {
    const { id, name } = ownRecord(call, bigFiles, call.id)
    const typed = trimmed(call.args.value) || refuse('请输入文件名')
    bigFiles.save({ id, name: typed + (/\.\w+$/.exec(name)?.[0] ?? '') })
    return done()
  },
})
