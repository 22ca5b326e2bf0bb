import type {
  AnalysisRecord,
  Devlog,
  EmailSubject,
  EmailTemplate,
  GenerateTask,
  SendingType,
  Variate,
  VariateValue,
} from '../../src/devletters/devletters.types'
import { customerVariables } from '../../src/devletters/variables'
import type { WrittenTexts } from '../mail/records'
import { collection, type Row } from '../records'
import { textIn } from '../texts'
import { now } from '../time'
import { readIn } from '../wording'

type Owned<T> = T & Row & { user_id: number }

export interface StoredTask extends Row {
  user_id: number
  name: string
  type: SendingType
  from: string
  replyto: string
  /** Names of templates, joined by commas; a comma within a name is written "douhao". */
  sence: string
  isValid: 0 | 1
  ignoreRisky: 0 | 1
  isUnsubscribe: 0 | 1
  isTrace: 0 | 1
  /** 1: paused. */
  state: 0 | 1
  /** Unix seconds. */
  createTime: number
  /** When it was started or resumed last, in unix seconds. */
  runsSince: number
}

export interface StoredDevlog extends Omit<Devlog, 'openNum' | 'gmtLastOpen' | 'address'>, Row {
  task_id: number
  /** Seconds after the letter before it. */
  intervaltime: number
  /** Unix seconds; when somebody began to send it. */
  claimed?: number
  written?: WrittenTexts
}

/** A task that generates a template. */
export interface StoredGeneration extends Owned<GenerateTask> {
  /** The `GenerationRequest` as JSON. */
  request: string
}

export const subjects = collection<Owned<EmailSubject>>('letterSubjects')
export const templates = collection<EmailTemplate & Row>('letterTemplates')
export const variables = collection<Owned<Omit<Variate, 'child'>>>('letterVariables')
export const values = collection<VariateValue & Row>('letterValues')
export const tasks = collection<StoredTask>('letterTasks')
export const devlogs = collection<StoredDevlog>('devlogs')
export const analyses = collection<Owned<AnalysisRecord>>('letterAnalyses')
export const generations = collection<StoredGeneration>('letterGenerations')

/** Whether a name belongs to one of the customer's variables, which letters fill from the recipient. */
export const isCustomers = (name: string) => customerVariables.some((one) => one === name || textIn('en', one) === name)

/** The user's variables with their values. */
export const variablesOf = (userId: number): Variate[] =>
  variables.by('user_id', userId).map(({ id, name }) => ({ id, name, child: [...values.by('nameid', id)] }))

/** A variable's name in both languages, as letters may have either. */
export const tokensOf = (id: number) => [
  ...new Set((['zh', 'en'] as const).map((language) => readIn(language, () => variables.get(id)!.name))),
]

/** Makes a variable, unless there is one of that name, and gives it the values that it lacks. */
export function addVariable(userId: number, name: string, wordings: string[]) {
  const { id } =
    variables.by('user_id', userId).find((variable) => variable.name === name) ??
    variables.add({ user_id: userId, name })
  for (const value of wordings) addValue(id, value)
  return id
}

/** The wanted name, with a number behind it if it is taken. */
export function numbered(wanted: string, isTaken: (name: string) => boolean) {
  let name = wanted
  for (let number = 2; isTaken(name); number++) name = `${wanted} ${number}`
  return name
}

/**
 * Adds a variable that a copied text brings along, and gives its name: with a number, if the user has one of that name
 * with other wordings.
 */
export function bringVariable(userId: number, wanted: string, wordings: string[]) {
  const saysElse = ({ child = [] }: Variate) =>
    !!child.length && !(child.length === wordings.length && child.every(({ value }) => wordings.includes(value)))
  const existing = variablesOf(userId)
  const name = numbered(
    wanted,
    (name) =>
      isCustomers(name) ||
      (!!wordings.length && existing.some((variable) => variable.name === name && saysElse(variable))),
  )
  addVariable(userId, name, wordings)
  return name
}

export function addValue(nameid: number, value: string) {
  const existing = values.by('nameid', nameid).find((entry) => entry.value === value)
  return existing ?? values.add({ nameid, value, createTime: now() })
}
