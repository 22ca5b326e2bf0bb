/*
 * Turns the client's constant objects of numbers into schemas for the contract, with one `oneOf`
 * entry for each code. `readCodes` goes through the source files outside `node_modules`, and the
 * doc comments there become the descriptions.
 */
import ts from 'typescript'
import type { Schemas } from '../../demo-backend/contract'
import { textOf } from './page'

/** The client's `…Codes`, `…States` and `…Types` that consist of numbers: schemas with the name and meaning of each code. */
export function readCodes(program: ts.Program): Schemas {
  const checker = program.getTypeChecker()
  const commentOn = (node: ts.Node) => {
    const description = textOf(checker.getSymbolAtLocation(node)!.getDocumentationComment(checker))
    return description ? { description } : {}
  }
  const lists: Schemas = {}
  function visit(node: ts.Node) {
    // Only declarations at the top level of a file are reached, as no other node is descended
    // into.
    if (ts.isVariableStatement(node)) ts.forEachChild(node.declarationList, visit)
    if (!ts.isVariableDeclaration(node) || !/(Codes|States|Types)$/.test(node.name.getText()) || !node.initializer)
      return
    const value = ts.isAsExpression(node.initializer) ? node.initializer.expression : node.initializer
    const fields = ts.isObjectLiteralExpression(value) ? value.properties.filter(ts.isPropertyAssignment) : []
    // One value that isn't a plain numeric literal excludes the whole object, even `-1`, which is
    // parsed as a minus sign before a literal. An empty object is left out, too.
    if (!fields.length || !fields.every(({ initializer }) => ts.isNumericLiteral(initializer))) return
    const codes = fields.map(({ name, initializer }) => ({
      const: Number(initializer.getText()),
      // Some viewers show only the title.
      title: `${Number(initializer.getText())} ${name.getText()}`,
      ...commentOn(name),
    }))
    lists[node.name.getText()] = { ...commentOn(node.name), type: 'number', oneOf: codes }
  }
  for (const file of program.getSourceFiles())
    if (!file.fileName.includes('/node_modules/')) ts.forEachChild(file, visit)
  return lists
}
