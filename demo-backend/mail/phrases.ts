/*
 * Keeps the phrases and their types, and hands out with the phrases the variables that can be put
 * into a text. Phrases and types are listed alike for all users; the userId stored with a type
 * matters only when it is deleted.
 */
import { customerVariables } from '../../src/devletters/variables'
import type { VariableEntry } from '../../src/mail/mail.types'
import { actions, data, refuse, type Call } from '../actions'
import { variablesOf } from '../devletters/records'
import { isAdmin } from '../people'
import { textIn, trimmed } from '../texts'
import { now } from '../time'
import { phrases, phraseTypes } from './records'

/** The customer's variables, and the user's own ones with their wordings. */
const variableEntries = ({ user, language }: Call): VariableEntry[] => [
  {
    label: textIn(language, '客户'),
    children: customerVariables.map((name) => ({ label: `{${textIn(language, name)}}` })),
  },
  ...variablesOf(user.id).flatMap(({ name, child }) =>
    child?.length ? { label: name, children: child.map(({ value }) => ({ label: value })) } : [],
  ),
]

// The first phrase list comes as an object together with the variables, the "Alone" one as a bare
// array. A user's variable without wordings is left out.
actions({
  'textElement/getTextElementTypeList': () => data(phraseTypes.rows),
  'textElement/getTextElementList': (call) => data({ list: phrases.rows, results: variableEntries(call) }),
  'textElement/getTextElementListAlone': () => data(phrases.rows),
  'textElement/addTextElement'({ args: { phase, source, type } }) {
    if (!phase || !type) refuse('请输入语料内容和语料类型')
    return data(phrases.add({ phase, source, type }))
  },
  'textElement/deleteTextElement'({ id }) {
    phrases.remove(id)
    return data(id)
  },
  'textElement/newElementType'({ user, args }) {
    const typeName = trimmed(args.typeName) || refuse('请输入类型名称')
    // Compared after trimming, in the form in which it is stored.
    if (phraseTypes.by('typeName', typeName).length) refuse('类型已存在')
    return data(phraseTypes.add({ typeName, createTime: now(), userId: user.id }))
  },
  'textElement/deleteType'({ id, user }) {
    const type = phraseTypes.get(id)
    // A type with a negative userId can't be deleted even by an administrator. A missing type gets
    // the same refusal as another user's.
    if (!type || type.userId < 0 || (type.userId !== user.id && !isAdmin(user))) refuse('您没有权限执行此操作')
    phraseTypes.remove(id)
    return data(id)
  },
})
