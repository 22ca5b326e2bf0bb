/** Turns a tree into rows with their depth and parent's id (0 at the top). `below` is the field with the children. */
export const flattenTree = <Key extends string, Node extends { id: number } & { [key in Key]?: Node[] | null }>(
  nodes: Node[],
  below: Key,
  depth = 0,
  parentid = 0,
): (Node & { depth: number; parentid: number })[] =>
  nodes.flatMap((node) => [
    { ...node, depth, parentid },
    ...flattenTree<Key, Node>(node[below] ?? [], below, depth + 1, node.id),
  ])
