type Test<T> = (element: T, index: number, list: T[]) => unknown
type Key<T> = keyof T & string

export function findLastIndex<T>(list: T[], test: Test<T>): number {
  return list.findLastIndex(test)
}

/** Removes in place: with a test, all elements that pass it; with a value, only its first occurrence. */
export function ArrayRemoveItem<T>(list: T[], target: T | Test<T>) {
  if (typeof target === 'function') return removeWhere(list, target as Test<T>)
  const index = list.indexOf(target)
  if (index >= 0) list.splice(index, 1)
}

/** Removes in place all elements that pass a test, are in the given list, or equal the given value. */
export function arrayRemoveItems<T>(list: T[], target: T | readonly T[] | Test<T>) {
  if (typeof target === 'function') return removeWhere(list, target as Test<T>)
  for (const unwanted of Array.isArray(target) ? [...target] : [target]) {
    for (let index = list.indexOf(unwanted); index >= 0; index = list.indexOf(unwanted, index)) list.splice(index, 1)
  }
}

function removeWhere<T>(list: T[], test: Test<T>) {
  for (let index = list.length - 1; index >= 0; index--) if (test(list[index], index, list)) list.splice(index, 1)
}

function group<T>(list: readonly T[], key: Key<T>, lowerCase: boolean, isMissing: (value: unknown) => boolean) {
  const groups = new Map<string, T[]>()
  for (const element of list) {
    const value = element[key]
    if (isMissing(value)) continue
    const name = lowerCase ? String(value).toLowerCase() : String(value)
    const members = groups.get(name)
    if (members) members.push(element)
    else groups.set(name, [element])
  }
  return Object.fromEntries(groups) as Record<string, T[]>
}

/** Leaves out elements whose key is empty, 0 or false; `groupBy` keeps those with 0 or false. */
export function groupby<T>(list: readonly T[], key: Key<T>, ignoreCase = false) {
  return group(list, key, ignoreCase, (value) => !value)
}

export function groupBy<T>(list: readonly T[], key: Key<T>, lowerCase = false) {
  return group(list, key, lowerCase, (value) => value === null || value === undefined || value === '')
}

const childrenOf = <T>(node: T, children: Key<T>) => (node[children] ?? []) as T[]

/** All nodes; each one follows its descendants. */
export function tree2List<T>(nodes: readonly T[], children: Key<T>): T[] {
  return nodes.flatMap((node) => [...tree2List(childrenOf(node, children), children), node])
}

export function treeleaf2List<T>(nodes: readonly T[], children: Key<T>): T[] {
  return nodes.flatMap((node) => {
    const nodesBelow = childrenOf(node, children)
    return nodesBelow.length ? treeleaf2List(nodesBelow, children) : [node]
  })
}

/** The first node whose `key` has the value; a node is checked before its descendants. The text "5" equals the number 5. */
export function tree2Node<T>(nodes: readonly T[], children: Key<T>, key: Key<T>, value: unknown): T | undefined {
  for (const node of nodes) {
    const found =
      String(node[key]) === String(value) ? node : tree2Node(childrenOf(node, children), children, key, value)
    if (found) return found
  }
}
