/*
 * Writes mails and templates by fixed rules. A mail is put together from the chosen wordings of
 * the user's variables, and a pasted mail is cut into named parts by patterns and stored as an
 * analysis. A generating task only stores its request; a timer then moves each unfinished task on
 * by one step, and on reaching saveVariable its subjects, variables and template are saved.
 * Clients follow this by asking for the running tasks.
 */
import type { AnalysisSegment, GenerateTask } from '../../src/devletters/devletters.types'
import type { MailBrief, VariableNode } from '../../src/devletters/ai/scrivel.api'
import type { GenerationRequest } from '../../src/devletters/ai/generator.api'
import { isHtmlValue } from '../../src/devletters/variables'
import { actions, data, refuse, type Call } from '../actions'
import { groupsOf } from '../lists'
import { mailText } from '../mail/records'
import { ownRecord } from '../people'
import { pageOf } from '../records'
import { users } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { addSubject, freeTemplateName } from './content'
import { bringVariable, analyses, generations, templates, variablesOf, type StoredGeneration } from './records'
import { escaped, renameTokens } from './writing'

/**
 * A single Han character is enough, so a mixed text counts as Chinese.
 */
const isChinese = (text: string) => /\p{Script=Han}/u.test(text)
/**
 * Lines go in as they are: plain text has to be escaped by the caller.
 */
const paragraphs = (lines: string[]) => lines.map((line) => `<p>${line}</p>`).join('')

// ---- Mails made of variables

interface Wording {
  id: number
  /** The variable's name. */
  name: string
  /**
   * As stored, possibly with markup; text is the plain form that is matched and written into
   * sentences, and picture the address of the first image.
   */
  value: string
  text: string
  picture?: string
}

const wordingsOf = (userId: number): Wording[] =>
  variablesOf(userId).flatMap(({ name, child = [] }) =>
    child.map(({ id, value }) => ({
      id,
      name,
      value,
      text: isHtmlValue(value) ? mailText(value) : value,
      picture: /<img\b[^>]*?\ssrc="([^"]*)"/.exec(value)?.[1],
    })),
  )

/** The variables with their wordings; those without any can't be chosen. */
const tree = (userId: number): VariableNode[] =>
  [...groupsOf(wordingsOf(userId), ({ name }) => name)].map(([label, wordings]) => ({
    id: -wordings[0].id,
    label,
    children: wordings.map(({ id, text, picture }) => ({
      id,
      label: text,
      chooseLabel: `${label}:${picture ? `<img src="${picture}">` : text}`,
    })),
  }))

/** Names of variables about the sender, which stand below the letter; "Product name" and the like aren't among them. */
const signed =
  /^(我司|本人|我的|公司|my |our |company )?(姓名|名片|签名|地址|网址|电话|name|company|card|signature|address|website|phone|facebook|linkedin|twitter|instagram|youtube)?$/i
/**
 * Chooses a phrase below and also the wording that opens the subject in mailOf.
 */
const goods = /产品|product/i
/** The sentences into which wordings are put, by the variable's name; in the letter's language, so untranslated. */
const phrases: [name: RegExp, english: string, chinese: string][] = [
  [/认证|certific/i, 'All our goods come with {}.', '我们的产品已通过{}认证。'],
  [/卖点|selling/i, 'What you can count on: {}.', '我们的优势：{}。'],
  [/地点|展会|meet|fair/i, 'You can meet us at {}.', '欢迎与我们见面：{}。'],
  [goods, 'We make {}.', '我们生产{}。'],
  [/^/, 'We also offer {}.', '我们还提供{}。'],
]
/**
 * Decides whether a wording can stand alone or has to be put into a phrase.
 */
const isSentence = ({ text }: Wording) => /[.!?。！？]$/.test(text)
const textsOf = (wordings: Wording[]) => wordings.map(({ text }) => text)
/**
 * Three texts a, b, c give 'a, b and c'. A single one leaves an empty first part, which the filter
 * drops so that no stray 'and' appears.
 */
const listed = (texts: string[]) => [texts.slice(0, -1).join(', '), ...texts.slice(-1)].filter(Boolean).join(' and ')

/** Puts the wordings that are mere words into one sentence; those that are sentences already follow it. */
function sentencesOf(wordings: Wording[], chinese: boolean) {
  const facts = textsOf(wordings.filter((wording) => !isSentence(wording)))
  // All wordings passed in share one variable name, so the first speaks for them. The first
  // matching phrase wins; the last pattern matches any name, so it must stay last, and find can't
  // fail.
  const [, english, inChinese] = phrases.find(([name]) => name.test(wordings[0].name))!
  // The replacements are functions because replace would read signs such as $& in a plain
  // replacement string as patterns.
  const sentence = chinese
    ? inChinese.replace('{}', () => facts.join('、'))
    : english.replace('{}', () => listed(facts))
  // Without facts the phrase is left out, as it would have nothing in its gap.
  return [...(facts.length ? [sentence] : []), ...textsOf(wordings.filter(isSentence))].join(' ')
}

/** The first lines, up to a number of words. */
function upTo(length: number, lines: string[]) {
  // Dropped lines count too, so nothing after the first line that goes over the limit gets in.
  // With a limit of 10 and lines of 6, 5 and 2 words the sums are 6, 11 and 13: only the first
  // line stays.
  let words = 0
  return lines.filter((line) => (words += line.split(/\s+/).length) <= length)
}

/** untranslated */
function mailOf({ language, user }: Call, brief: MailBrief) {
  // The client sends each chosen wording as a line, a picture by its address.
  const isChosen = ({ name, text, picture }: Wording) =>
    `\n${brief.variables}`.includes(`\n ${picture ? `${name}:${picture}` : text}\n`)
  // Whole lines are matched, so the line 'solar lanterns' doesn't choose a wording 'solar'. The
  // line break put before brief.variables lets its first line match as well.
  const chosen = wordingsOf(user.id).filter(isChosen)
  const signature = chosen.filter(({ name, picture }) => !picture && signed.test(name))
  const rest = chosen.filter((wording) => !signature.includes(wording))
  /** Wordings with markup, which are taken over as they are. */
  const ready = rest.filter(({ value, picture }) => (picture ? brief.useHtml : isHtmlValue(value)))
  // A picture in a mail without HTML lands in neither ready nor told and is left out.
  const told = rest.filter((wording) => !wording.picture && !ready.includes(wording))

  // The letter's language comes from the brief, but the name in the customer token goes by the
  // language of the call; the two can differ.
  const chinese = brief.language === '中文'
  const customer = `{${textIn(language, '客户名')}}`
  const body = [...groupsOf(told, ({ name }) => name).values()].map((wordings) => sentencesOf(wordings, chinese))
  // The word limit covers the sentences made from variables, not the greeting, the ready wordings,
  // the closing or the signature.
  const opening = [chinese ? `尊敬的${customer}：` : `Dear ${customer},`, ...upTo(brief.textLength, body)]
  const closing = chinese ? ['期待您的回复。', '此致'] : ['I look forward to your reply.', 'Best regards,']
  // The first product wording that is no sentence opens the subject: 'solar lanterns' gives 'Solar
  // lanterns for your business'. The default steps in when there is none.
  const [first = chinese ? '新的合作' : 'A new partner'] = textsOf(
    told.filter((wording) => goods.test(wording.name) && !isSentence(wording)),
  )
  // The client leaves out line breaks between paragraphs.
  const markupOf = ({ value }: Wording) =>
    (isHtmlValue(value) ? value : paragraphs([escaped(value)])).replace(/<br\s*\/?>/g, '</p><p>')
  return {
    subject: chinese ? `${first}：期待与您合作` : `${first[0].toUpperCase()}${first.slice(1)} for your business`,
    content: brief.useHtml
      ? [
          paragraphs(opening.map(escaped)),
          ...ready.map(markupOf),
          paragraphs(closing),
          ...signature.map(markupOf),
        ].join('')
      : [...opening, ...textsOf(ready), ...closing, ...textsOf(signature)].join('\n'),
  }
}

// ---- Templates made of a pasted mail

/** untranslated */
const topics = {
  zh: ['开场白', '产品介绍', '优势', '邀请'],
  en: ['Opening', 'Introduction', 'Advantages', 'Invitation'],
}
/**
 * The word boundary keeps a line that starts with 'History' from passing as 'hi'.
 */
const isGreeting = (line: string) => /^((dear|hello|hi)\b|尊敬的|您好)/i.test(line)
/** Puts the variable for the recipient's name in the place of the name that is greeted. */
const greetAnybody = (line: string, name: string) =>
  line.replace(
    /^((?:dear|hello|hi)\s+|尊敬的)[^,，:：!！;；\n]{1,40}(?=[,，:：!！;；]|$)/i,
    (_, greeting) => `${greeting}{${name}}`,
  )
const isEnd = (line: string) => /^((best|kind) (regards|wishes)|regards|yours|此致)/i.test(line)

/** Cuts a mail into variables. The greeting, and the closing with the name below it, stay text. */
function analyse({ language }: Call, text: string) {
  const lines = text.split(/\r?\n/).filter((line) => line.trim())
  const end = lines.findIndex(isEnd)
  // splice also takes the closing out of lines, so the steps below see only the greeting and the
  // body. This has to come before the paragraphs are counted.
  const closing = end < 0 ? [] : lines.splice(end)
  // With fewer than two paragraphs besides the greeting, sentences become the parts instead. The
  // lookbehinds keep the end mark with its sentence, and a Western mark needs a space after it, so
  // '3.5' isn't cut.
  const long = lines.filter((line) => !isGreeting(line)).length < 2
  const parts = long ? lines.flatMap((line) => line.split(/(?<=[.!?])\s+|(?<=[。！？])/)) : lines
  const message: AnalysisSegment[] = []
  const template = parts.map((line) => {
    if (isGreeting(line)) return greetAnybody(line, textIn(language, '客户名'))
    // Counts the parts stored so far; a greeting returns earlier and takes no number.
    const place = message.length
    // After the four topics the second one is numbered on: place 4 gives 'Introduction2', place 5
    // 'Introduction3'. The names stay distinct within a mail, as each one is a token in the
    // template.
    const topic = topics[language][place] ?? `${topics[language][1]}${place - 2}`
    message.push({ topic, content: line.trim(), common: 0 })
    return `{${topic}}`
  })
  return { message, template: [...template, ...closing].join('\n') }
}

/** untranslated */
const wordings = (text: string) =>
  isChinese(text)
    ? [text, `顺便一提：${text}`, `${text}期待您的想法。`]
    : [text, `By the way: ${text}`, `${text} What do you think?`]

/** Stores the template, subjects and variables of a finished task, untranslated. */
function saveTemplate({ user_id, request }: StoredGeneration) {
  const { variableItems, mailTheme, template } = JSON.parse(request) as GenerationRequest
  const user = users.get(user_id)!
  // Every analysis gives its parts the same names: the user may have other variables that are called so.
  const names = [...new Set(variableItems.map(({ topic }) => topic))].map((name): [string, string] => {
    // Items that share a topic become one variable: two of them give six sentences, three from
    // each.
    const sentences = variableItems.flatMap(({ topic, content }) => (topic === name ? wordings(content) : []))
    return [name, bringVariable(user_id, name, sentences)]
  })
  const lines = isChinese(mailTheme) ? [mailTheme, `关于${mailTheme}`] : [mailTheme, `About: ${mailTheme}`]
  const subjectids = lines.map((line) => addSubject(user, line).id).join()
  // Tokens are renamed while the text is still plain; only then is each line escaped and made a
  // paragraph.
  const content = paragraphs(renameTokens(template, names).split('\n').map(escaped))
  templates.add({ name: freeTemplateName(user, mailTheme), subjectids, content, shared_state: 0, user_id })
}

/**
 * The task's next step: first the variables, then two subjects. A task that has ended stays listed for one step more.
 */
function next({ currentTaskStep, finishedCount, taskStepsCount }: GenerateTask): Partial<GenerateTask> {
  if (currentTaskStep === 'start') return { currentTaskStep: 'generateVariable' }
  // Tested before the count, since a task stopped halfway would otherwise go on counting.
  if (currentTaskStep === 'saveVariable' || currentTaskStep === 'manualStop') return { finished: true }
  // With three variables a task takes eight ticks: one to generateVariable, three to count to 3,
  // one to generateTheme at 1 of 2, one to 2 of 2, one to saveVariable and one to finished.
  if (finishedCount < taskStepsCount) return { finishedCount: finishedCount + 1 }
  if (currentTaskStep === 'generateTheme') return { currentTaskStep: 'saveVariable' }
  return { currentTaskStep: 'generateTheme', finishedCount: 1, taskStepsCount: 2 }
}

function goOn() {
  for (const task of generations.filter(({ finished }) => !finished)) {
    const step = next(task)
    // The template is saved on entering this step, and the next tick finishes the task, so it
    // isn't saved again. A stopped task goes from manualStop straight to finished and saves
    // nothing.
    if (step.currentTaskStep === 'saveVariable') saveTemplate(task)
    generations.save({ id: task.id, ...step })
  }
}
// unref keeps the timer from holding the process open by itself.
setInterval(goOn, 3000).unref()

/**
 * Takes out the stored request, which is for saveTemplate and no part of the client's task type.
 */
const taskRow = ({ request: _, ...task }: StoredGeneration): GenerateTask => task
const pageOfRecords = <Row>(rows: readonly Row[], { args }: Call) => {
  // A missing or unreadable page counts as the first. The size returned is the total over all
  // pages, not the length of this list.
  const { list, total } = pageOf(rows.toReversed(), { index: Number(args.page) || 1, size: 20 })
  return { data: list, size: total }
}

actions({
  'AiEmail/getVariablesTree': ({ user }) => data(tree(user.id)),
  'AiEmail/generateEmailWithVariables': (call) => data(mailOf(call, call.args as MailBrief)),
  'AiEmail/saveTemplateSubject': ({ user, args }) => data(addSubject(user, args.subject || refuse('标题不能为空')).id),

  'AiEmail/analysisTask'(call) {
    const { content, theme } = call.args
    const { message, template } = analyse(call, content)
    const product = theme as string
    const element = { message: [{ company: [], product }] }
    // The record keeps the result as JSON text, while the answer below carries the same data as
    // objects.
    analyses.add({
      user_id: call.user.id,
      analysisRaw: content,
      analysisRawTheme: theme,
      analysisStart: now(),
      status: 'success',
      analysisResult: JSON.stringify({ message, template }),
      analysisCommon: JSON.stringify(element),
      product,
    })
    return data({ analysis: { message, template }, element, product })
  },
  'AiEmail/generatingTask'({ user, args, language }) {
    const { variableItems } = args as GenerationRequest
    // Nothing is generated here. The whole request is kept, as goOn needs it for saveTemplate
    // several ticks later, and the number of variables sets the first count.
    generations.add({
      user_id: user.id,
      taskUUID: crypto.randomUUID(),
      taskStartTime: now(),
      currentTaskStep: 'start',
      finishedCount: 0,
      taskStepsCount: variableItems.length,
      finished: false,
      request: JSON.stringify(args),
    })
    return data(textIn(language, '已开始生成，完成后模板会自动保存'))
  },
  'AiEmail/getRunningTask': ({ user }) =>
    data(
      generations
        .by('user_id', user.id)
        .filter(({ finished }) => !finished)
        .map(taskRow),
    ),
  'AiEmail/stopGenerateTask'({ user, args, language }) {
    const task = generations.by('user_id', user.id).find(({ taskUUID }) => taskUUID === args.taskUId)
    if (!task) refuse('记录不存在或已被删除')
    // At saveVariable the template has already been stored, so the step is left alone.
    if (task.currentTaskStep !== 'saveVariable') generations.save({ id: task.id, currentTaskStep: 'manualStop' })
    return data(textIn(language, '任务已停止'))
  },
  'AiEmail/getResultRecords': (call) => data(pageOfRecords(analyses.by('user_id', call.user.id), call)),
  'AiEmail/getGenerateRecords': (call) =>
    data(pageOfRecords(generations.by('user_id', call.user.id).map(taskRow), call)),
  'AiEmail/deleteAnalysisRecord'(call) {
    analyses.remove(ownRecord(call, analyses, call.id).id)
    return data(call.id)
  },
  'AiEmail/deleteGenerateRecord'(call) {
    // Removing an unfinished task also ends it, as goOn no longer finds it.
    generations.remove(ownRecord(call, generations, call.id).id)
    return data(call.id)
  },
})
