import { readFileSync, readdirSync } from 'node:fs'
import { join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { NodeTypes, type TemplateChildNode } from '@vue/compiler-dom'
import { parse } from '@vue/compiler-sfc'
import ts from 'typescript'
import { englishFiles, englishTable } from './texts.ts'

/** Fails on a Chinese text that has no English, or has it in two places, or stands in a template outside `t()`. */

const root = fileURLToPath(new URL('..', import.meta.url))
const page = join(root, 'src')
const service = join(root, 'demo-backend')
const chinese = /\p{Script=Han}/u
const faults: string[] = []

const places = new Map<string, string>()
for (const file of [page, service].flatMap(englishFiles)) {
  const place = relative(root, file)
  // Line by line, because the parser drops the first of two equal keys.
  for (const [, key] of readFileSync(file, 'utf8').matchAll(/^\s*("(?:[^"\\]|\\.)*"):/gm)) {
    if (places.has(key)) faults.push(`${place}: ${key} has its English in ${places.get(key)} already`)
    places.set(key, place)
  }
}

const pageTexts = englishTable(page)
const serviceTexts = { ...pageTexts, ...englishTable(service) }

/** The note of a text, as in "全部##state". A note that no English text has is a typing error. */
const noteOf = (text: string) => /##[a-z]+$/.exec(text)?.[0] ?? ''
const notes = new Set(Object.keys(serviceTexts).map(noteOf))

/** Whether no user reads the text: types, file names, compared values, and messages for the log or developers. */
const isUnseen = (node: ts.Node, { parent } = node): boolean =>
  /\.xlsx'$/.test(node.getText()) ||
  ts.isLiteralTypeNode(parent) ||
  (ts.isBinaryExpression(parent) && /^[!=]==$/.test(parent.operatorToken.getText())) ||
  ts.isNewExpression(parent) ||
  (ts.isCallExpression(parent) && /^(console|log|mlog)\b/.test(parent.expression.getText()))

function checkCode(code: string, where: string, english = pageTexts) {
  const file = ts.createSourceFile('code.ts', code, ts.ScriptTarget.Latest, true)
  const visit = (node: ts.Node) => {
    // The comment "untranslated" before a statement exempts its texts.
    const comments = ts.getLeadingCommentRanges(code, node.getFullStart()) ?? []
    if (comments.some(({ pos, end }) => code.slice(pos, end).match(/untranslated/i))) return
    if (ts.isTemplateExpression(node) && !isUnseen(node)) {
      const parts = [node.head, ...node.templateSpans.map(({ literal }) => literal)]
      if (parts.some(({ text }) => chinese.test(text))) faults.push(`${where}: use "{}" and t() for ${node.getText()}`)
    }
    // Columns, fields and choices are often named by their keys.
    const isKey = ts.isIdentifier(node) && ts.isPropertyAssignment(node.parent) && node.parent.name === node
    if ((isKey || ts.isStringLiteralLike(node)) && chinese.test(node.text) && !isUnseen(node)) {
      // '…,…'.split(',')
      for (const text of ts.isPropertyAccessExpression(node.parent) ? node.text.split(',') : [node.text]) {
        if (!(text.replace(/##\w+$/, '') in english)) faults.push(`${where}: no English for "${text}"`)
        if (!notes.has(noteOf(text))) faults.push(`${where}: no English has the note of "${text}"`)
      }
    }
    ts.forEachChild(node, visit)
  }
  visit(file)
}

function checkTemplate(node: TemplateChildNode, where: string) {
  const outside = (text: string) => faults.push(`${where}: "${text.trim()}" stands outside t()`)
  if (node.type === NodeTypes.TEXT && chinese.test(node.content)) outside(node.content)
  if (node.type === NodeTypes.INTERPOLATION) checkCode(`(${node.content.loc.source})`, where)
  // An element with a `lang` attribute keeps its language, whatever the page's language is.
  if (node.type !== NodeTypes.ELEMENT || node.props.some((prop) => prop.name === 'lang')) return
  for (const prop of node.props) {
    if (prop.type === NodeTypes.DIRECTIVE && prop.exp) checkCode(`(${prop.exp.loc.source})`, where)
    if (prop.type === NodeTypes.ATTRIBUTE && prop.name !== 'icon-class' && chinese.test(prop.value?.content ?? ''))
      outside(prop.value!.content)
  }
  for (const child of node.children) checkTemplate(child, where)
}

const sources = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(vue|ts)$/.test(file) && !/(^host|\.test\.ts$|\.d\.ts$)/.test(file))
    .map((file) => ({ where: relative(root, join(folder, file)), text: readFileSync(join(folder, file), 'utf8') }))

for (const { where, text } of sources(page)) {
  if (where.endsWith('.ts')) {
    checkCode(text, where)
    continue
  }
  const { template, scriptSetup, script } = parse(text).descriptor
  for (const block of [script, scriptSetup]) if (block) checkCode(block.content, where)
  for (const node of template?.ast?.children ?? []) checkTemplate(node, where)
}
// Texts of seeded records have their English in seed/english.ts.
for (const { where, text } of sources(service))
  if (!/seed[\\/](?!settings)/.test(where)) checkCode(text, where, serviceTexts)

if (faults.length) {
  console.error(faults.join('\n'))
  console.error(
    `${faults.length} texts to mend. English texts live in the nearest *.en.json; a comment "untranslated" keeps a statement as it is`,
  )
  process.exit(1)
}
