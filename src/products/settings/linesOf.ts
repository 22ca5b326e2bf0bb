/** The nodes of a tree one below the other, with their depth. */
export const linesOf = <Key extends string, Node extends { [key in Key]?: Node[] | null }>(
  nodes: Node[],
  below: Key,
  depth = 0,
): (Node & { depth: number })[] =>
  nodes.flatMap((node) => [{ ...node, depth }, ...linesOf<Key, Node>(node[below] ?? [], below, depth + 1)])
