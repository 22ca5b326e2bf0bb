/** The nodes of a tree one below the other, with their depth and the node above them, 0 at the top. */
export const linesOf = <Key extends string, Node extends { id: number } & { [key in Key]?: Node[] | null }>(
  nodes: Node[],
  below: Key,
  depth = 0,
  parentid = 0,
): (Node & { depth: number; parentid: number })[] =>
  nodes.flatMap((node) => [
    { ...node, depth, parentid },
    ...linesOf<Key, Node>(node[below] ?? [], below, depth + 1, node.id),
  ])
