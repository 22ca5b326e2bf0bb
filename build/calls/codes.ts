import ts from 'typescript'
import { textOf } from './page'

/** Numbers that stand for something, as `offerStates`, with their meanings. */
export interface CodeList {
  name: string
  meaning: string
  codes: { code: string; name: string; meaning: string }[]
}

/** The client's `…Codes`, `…States` and `…Types` that consist of numbers. */
export function readCodes(program: ts.Program): CodeList[] {
  const checker = program.getTypeChecker()
  const commentOn = (node: ts.Node) => textOf(checker.getSymbolAtLocation(node)!.getDocumentationComment(checker))
  const lists: CodeList[] = []
  function visit(node: ts.Node) {
    if (ts.isVariableStatement(node)) ts.forEachChild(node.declarationList, visit)
    if (!ts.isVariableDeclaration(node) || !/(Codes|States|Types)$/.test(node.name.getText()) || !node.initializer)
      return
    const value = ts.isAsExpression(node.initializer) ? node.initializer.expression : node.initializer
    const fields = ts.isObjectLiteralExpression(value) ? value.properties.filter(ts.isPropertyAssignment) : []
    if (!fields.length || !fields.every(({ initializer }) => ts.isNumericLiteral(initializer))) return
    const codes = fields.map((field) => ({
      code: field.initializer.getText(),
      name: field.name.getText(),
      meaning: commentOn(field.name),
    }))
    lists.push({ name: node.name.getText(), meaning: commentOn(node.name), codes })
  }
  for (const file of program.getSourceFiles())
    if (!file.fileName.includes('/node_modules/')) ts.forEachChild(file, visit)
  return lists
}
