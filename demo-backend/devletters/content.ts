/*
 * Manages the material for letters: templates, subjects, and variables with their values.
 * Templates and subjects name variables by tokens in braces, so renaming a variable or copying a
 * template has to rewrite these tokens as well. Shared templates can be read and copied by others,
 * but saving or deleting an existing record first passes through ownRecord. A value has no owner
 * of its own; it belongs to a variable through nameid, and ownership is checked there.
 */
import type { EmailTemplate, Variate } from '../../src/devletters/devletters.types'
import { isHtmlValue } from '../../src/devletters/variables'
import { actions, data, done, refuse, type Call } from '../actions'
import { holds } from '../lists'
import { ownRecord } from '../people'
import { idList } from '../records'
import type { User } from '../seed/organisation'
import { trimmed } from '../texts'
import {
  addValue,
  addVariable,
  bringVariable,
  isCustomers,
  numbered,
  subjects,
  templates,
  tokensOf,
  values,
  variables,
  variablesOf,
} from './records'
import { fillOwnVariables, needWordings, renameTokens, writeLetter } from './writing'

/** The user's own templates and those that colleagues share, the newest first. */
export const templatesOf = ({ id }: User) =>
  templates.filter(({ user_id, shared_state }) => user_id === id || !!shared_state).toReversed()

/**
 * A template that exists but isn't visible to the user gets the same refusal as one that doesn't
 * exist.
 */
const visibleTemplate = ({ user }: Call, id: unknown) =>
  templatesOf(user).find((template) => template.id === Number(id)) ?? refuse('记录不存在或已被删除')

const subjectsOf = (userId: number) => subjects.by('user_id', userId).toReversed()

/** The user's material for letters: templates, their subjects, and variables. */
function content({ user }: Call) {
  const templatelist = templatesOf(user)
  // A shared template can use a colleague's subjects, which subjectsOf leaves out. Ids without a
  // subject drop out, as flatMap flattens their empty array away.
  const used = templatelist.flatMap(({ subjectids }) => idList(subjectids).flatMap((id) => subjects.get(id) ?? []))
  const subjectlist = [...new Set([...subjectsOf(user.id), ...used])]
  return data({ templatelist, subjectlist, varnamelist: variablesOf(user.id) })
}

const found = ({ user, args }: Call) => data(templatesOf(user).filter(({ name }) => holds(args.keyword, name)))

const typed = (text: unknown, missing: string) => trimmed(text) || refuse(missing)

/** A name that no other template has, as mailings know templates by their names. */
export const freeTemplateName = (user: User, wanted: string) =>
  numbered(wanted, (name) => templatesOf(user).some((template) => template.name === name))

/** Copies a colleague's template with its subjects, variables and their values. */
function copy({ user }: Call, { id: _, name, content, subjectids, user_id }: EmailTemplate) {
  const lines = idList(subjectids).flatMap((id) => subjects.get(id)?.subject ?? [])
  // Content and subjects are searched together, so a variable that occurs only in a subject is
  // brought along too.
  const texts = [content, ...lines].join()
  const names = variablesOf(user_id).flatMap(({ id, name, child = [] }): [string, string][] => {
    // A variable can have several tokens. Those that occur in the texts are mapped to the new
    // name, and a variable with none of them isn't copied.
    const used = tokensOf(id).filter((token) => texts.includes(`{${token}}`))
    if (!used.length) return []
    const wordings = child.map(({ value }) => value)
    // The name returned can differ from the original one, so the tokens are rewritten to it below.
    const brought = bringVariable(user.id, name, wordings)
    return used.map((token) => [token, brought])
  })
  // The copy starts unshared and belongs to the user, whatever the state of the original.
  return templates.add({
    name: freeTemplateName(user, name),
    content: renameTokens(content, names, 'html'),
    subjectids: lines.map((subject) => addSubject(user, renameTokens(subject, names)).id).join(),
    shared_state: 0,
    user_id: user.id,
  })
}

/** Renames a variable, also in its owner's templates, subjects and wordings. */
function renameVariable(user: User, id: number, name: string) {
  // Collected before the new name is saved, as tokensOf is given only the id of the variable.
  const names = tokensOf(id).map((old): [string, string] => [old, name])
  for (const { id, content } of templates.by('user_id', user.id))
    templates.save({ id, content: renameTokens(content, names, 'html') })
  for (const { id, subject } of subjects.by('user_id', user.id))
    subjects.save({ id, subject: renameTokens(subject, names) })
  // Wordings can hold tokens themselves. Each is rewritten as HTML or as plain text, depending on
  // its value.
  for (const { id, value } of variablesOf(user.id).flatMap(({ child = [] }) => child))
    values.save({ id, value: renameTokens(value, names, isHtmlValue(value) ? 'html' : 'text') })
  // In the loops above, id is that of a template, subject or value; here it is the variable's
  // again.
  return variables.save({ id, name })
}

/**
 * Reuses the user's subject with exactly the same text, so copying or generating repeatedly
 * doesn't pile up equal ones.
 */
export const addSubject = ({ id }: User, subject: string) =>
  subjects.by('user_id', id).find((existing) => existing.subject === subject) ?? subjects.add({ subject, user_id: id })

actions({
  'emailTemplate/getEmailTitleList': ({ user }) => data(subjectsOf(user.id)),
  'emailTemplate/postEmailSubject'(call) {
    const subject = typed(call.args.subject, '标题不能为空')
    if (!call.id) return data(subjects.add({ subject, user_id: call.user.id }))
    return data(subjects.save({ id: ownRecord(call, subjects, call.id).id, subject }))
  },
  'emailTemplate/delSubject'(call) {
    subjects.remove(ownRecord(call, subjects, call.id).id)
    return done()
  },

  'emailTemplate/beforeTemplateInit': content,
  'emailTemplate/beforeTemplateInit2': content,
  'emailTemplate/getEmailTemplateList': found,
  'emailTemplate/postEmailTemplate'(call) {
    const { name, subjectids, content, shared_state } = call.args
    // shared_state is included only if it was sent, so that saving without it keeps the stored
    // state.
    const fields = {
      name: typed(name, '请输入名称'),
      subjectids: idList(subjectids).join(),
      content: String(content ?? ''),
      ...(shared_state !== undefined && { shared_state }),
    }
    const previous = call.id ? ownRecord(call, templates, call.id) : undefined
    // Without a previous template the comparison is with undefined, so none is left out.
    const others = templatesOf(call.user).filter(({ id }) => id !== previous?.id)
    // Older templates may share a name: they can still be changed.
    const kept = fields.name === previous?.name && (!fields.shared_state || !!previous.shared_state)
    // An unchanged name passes even if another template has it, unless this save shares a template
    // that was private: then the name has to be free.
    if (!kept && others.some((template) => template.name === fields.name)) refuse('名称已存在')
    // The order matters: a shared_state that was sent replaces the 0, and user_id comes last so
    // that the caller is the owner.
    if (!previous) return data(templates.add({ shared_state: 0, ...fields, user_id: call.user.id }))
    return data(templates.save({ id: previous.id, ...fields }))
  },
  'emailTemplate/delTemplate'(call) {
    templates.remove(ownRecord(call, templates, call.id).id)
    return done()
  },
  'emailTemplate/EmailTemplateSaveMine': (call) => data(copy(call, visibleTemplate(call, call.id))),

  /** Fills in a colleague's variables only for users who see one of his templates. */
  'emailTemplate/replaceSelfVariate2'({ user, args }) {
    const owner = Number(args.user_id) || user.id
    // One visible template of the owner is enough. Users can always fill in their own variables,
    // even without any template.
    if (!templatesOf(user).some(({ user_id }) => user_id === owner) && owner !== user.id) refuse('您没有权限执行此操作')
    return data(fillOwnVariables(String(args.content ?? ''), owner))
  },
  'email/getPreviewEmail'(call) {
    const template = visibleTemplate(call, call.id)
    // 2: for a mail that is being written, in which no variable may stay in braces.
    if (Number(call.args.rv) === 2) needWordings(template)
    return data(writeLetter(template))
  },

  'emailTemplate/getVariateList': ({ user }) => data(variablesOf(user.id)),
  'emailTemplate/addVarName'({ user, args }) {
    return data(variables.add({ name: freeName(user, args.name), user_id: user.id }))
  },
  'emailTemplate/editVarName'(call) {
    const { id } = ownRecord(call, variables, call.id)
    // The id is passed along so that the variable's present name doesn't count as taken by itself.
    return data(renameVariable(call.user, id, freeName(call.user, call.args.name, id)))
  },
  'emailTemplate/delVarName'(call) {
    const { id } = ownRecord(call, variables, call.id)
    // The values go along with their variable, as nameid is their only link to an owner.
    values.remove(values.by('nameid', id).map((value) => value.id))
    variables.remove(id)
    return data(id)
  },
  'emailTemplate/addVariate'(call) {
    const value = String(call.args.value ?? '') || refuse('请输入变量值')
    // The target variable must be the caller's. For an existing value ownValue checks its present
    // variable too, so a value can move only between variables of the same user.
    const nameid = ownRecord(call, variables, call.args.nameid).id
    return data(call.id ? values.save({ id: ownValue(call).id, value, nameid }) : addValue(nameid, value))
  },
  'emailTemplate/delVarValue'(call) {
    values.remove(ownValue(call).id)
    return done()
  },
  'email/addStandardVariate'({ user, args }) {
    for (const { name, valuelist } of args.data as { name: string; valuelist: string[] }[]) {
      const id = addVariable(user.id, name, [])
      // Clears what the variable had, so the list that was sent replaces the old values instead of
      // adding to them.
      values.remove(values.by('nameid', id).map((value) => value.id))
      for (const value of valuelist) addValue(id, value)
    }
    return done()
  },
})

/**
 * Finds the value first, then lets ownRecord check the variable that it belongs to; the call is
 * made for that check, and its result isn't needed.
 */
function ownValue(call: Call) {
  const value = values.get(call.id) ?? refuse('记录不存在或已被删除')
  ownRecord(call, variables, value.nameid)
  return value
}

/** A trimmed name that neither another variable of the user has nor one of the customer's. */
function freeName({ id }: User, name: Variate['name'], itself?: number) {
  const free = typed(name, '请输入变量名')
  // When a variable is added, itself is undefined and excludes none.
  const isTaken = variables.by('user_id', id).some((variable) => variable.name === free && variable.id !== itself)
  if (isTaken || isCustomers(free)) refuse('变量名已存在')
  return free
}
