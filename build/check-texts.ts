import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { NodeTypes, type TemplateChildNode } from '@vue/compiler-dom'
import { parse } from '@vue/compiler-sfc'
import ts from 'typescript'
import { englishTable } from './texts.ts'

/** Fails on a Chinese text of the page that has no English, or that stands in a template outside `t()`. */

const root = fileURLToPath(new URL('..', import.meta.url))
const chinese = /\p{Script=Han}/u
const english = englishTable(root)
const faults: string[] = []

/** Types, and what only the log or a developer reads, need no English. */
const isUnseen = ({ parent }: ts.Node): boolean =>
  ts.isLiteralTypeNode(parent) ||
  ts.isNewExpression(parent) ||
  (ts.isCallExpression(parent) && /^(console|log|mlog)\b/.test(parent.expression.getText()))

function checkCode(code: string, where: string) {
  const file = ts.createSourceFile('code.ts', code, ts.ScriptTarget.Latest, true)
  const visit = (node: ts.Node) => {
    // A statement's comment may say that its texts are shown as they are.
    const comments = ts.getLeadingCommentRanges(code, node.getFullStart()) ?? []
    if (comments.some(({ pos, end }) => code.slice(pos, end).includes('untranslated'))) return
    const plain = ts.isStringLiteral(node) || ts.isNoSubstitutionTemplateLiteral(node)
    const cut = ts.isTemplateExpression(node) && chinese.test(node.getText().replace(/\$\{[^}]*\}/g, ''))
    if (cut && !isUnseen(node)) faults.push(`${where}: use "{}" and t() for ${node.getText()}`)
    if (plain && chinese.test(node.text) && !(node.text in english) && !isUnseen(node))
      faults.push(`${where}: no English for "${node.text}"`)
    ts.forEachChild(node, visit)
  }
  visit(file)
}

function checkTemplate(node: TemplateChildNode, where: string) {
  const outside = (text: string) => faults.push(`${where}: "${text.trim()}" stands outside t()`)
  if (node.type === NodeTypes.TEXT && chinese.test(node.content)) outside(node.content)
  if (node.type === NodeTypes.INTERPOLATION) checkCode(`(${node.content.loc.source})`, where)
  // An element that names its language is shown in it, whatever the page speaks.
  if (node.type !== NodeTypes.ELEMENT || node.props.some((prop) => prop.name === 'lang')) return
  for (const prop of node.props) {
    if (prop.type === NodeTypes.DIRECTIVE && prop.exp) checkCode(`(${prop.exp.loc.source})`, where)
    if (prop.type === NodeTypes.ATTRIBUTE && prop.name !== 'icon-class' && chinese.test(prop.value?.content ?? ''))
      outside(prop.value!.content)
  }
  for (const child of node.children) checkTemplate(child, where)
}

const sources = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' }).filter(
  (file) => /\.(vue|ts)$/.test(file) && !/(^host|\.test\.ts$|\.d\.ts$)/.test(file),
)
for (const file of sources) {
  const text = readFileSync(join(root, 'src', file), 'utf8')
  if (file.endsWith('.ts')) {
    checkCode(text, file)
    continue
  }
  const { template, scriptSetup, script } = parse(text).descriptor
  for (const block of [script, scriptSetup]) if (block) checkCode(block.content, file)
  for (const node of template?.ast?.children ?? []) checkTemplate(node, file)
}

if (faults.length) {
  console.error(faults.join('\n'))
  console.error(`${faults.length} texts to mend; English texts live in the nearest *.en.json`)
  process.exit(1)
}
