import { reactive, ref, type Ref } from 'vue'

/** A line of an editor. Its key tells it apart before it has an id; copies and requests don't contain the key. */
export type Keyed<Line> = Line & { readonly key: number }

let keys = 0
const keyed = <Line extends object>(line: Line) =>
  reactive(Object.defineProperty({ ...line }, 'key', { value: ++keys })) as unknown as Keyed<Line>

const idOf = (line: object) => (line as { id?: unknown }).id

/** Writes only the fields that have changed, so that the other cells aren't drawn again. */
function write<Line extends object>(line: Line, stored: Line) {
  for (const field in line) if (!(field in stored)) delete line[field]
  for (const field in stored) {
    const value = stored[field]
    const same = value === line[field] || (value && JSON.stringify(value) === JSON.stringify(line[field]))
    if (!same) line[field] = value
  }
  return line
}

/** New lines that get the focus as soon as they are drawn. */
export const begun = new WeakSet<object>()

/**
 * The lines of an editor, for a `DataTable` with `row-key="key"`. `add` returns the line in the table, into which
 * later answers can be written, wherever it stands by then.
 */
export function useLines<Line extends object>(first: Line[] = []) {
  const rows = ref([]) as Ref<Keyed<Line>[]>
  const at = (line: object) => rows.value.indexOf(reactive(line) as Keyed<Line>)

  function swap(line: object, step: 1 | -1) {
    const [place, other] = [at(line), at(line) + step]
    if (place < 0 || !rows.value[other]) return
    rows.value = rows.value.with(place, rows.value[other]).with(other, rows.value[place])
  }

  const lines = {
    get rows(): Keyed<Line>[] {
      return rows.value
    },
    /** Replaces all lines. */
    set rows(all: Line[]) {
      rows.value = all.map(keyed)
    },
    /** Takes over the lines as the service has stored them: lines keep their place, and new ones get their ids. */
    takeStored(stored: Line[]) {
      const known = new Map(rows.value.map((line) => [idOf(line), line]))
      const fresh = rows.value.filter((line) => !idOf(line))
      const taken = stored.map((line) => {
        const staying = (idOf(line) && known.get(idOf(line))) || fresh.shift()
        return staying ? (write<object>(staying, line) as Keyed<Line>) : keyed(line)
      })
      if (taken.length !== rows.value.length || taken.some((line, at) => line !== rows.value[at])) rows.value = taken
    },
    /** Adds a line at the end, or above another one. */
    add(line: Line, above?: object) {
      const added = keyed(line)
      const place = above ? at(above) : -1
      rows.value = rows.value.toSpliced(place < 0 ? rows.value.length : place, 0, added)
      return added
    },
    /** Adds a line at the end and focuses it. */
    begin: (line: Line) => void begun.add(lines.add(line)),
    up: (line: object) => swap(line, -1),
    down: (line: object) => swap(line, 1),
    remove: (line: object) => void (rows.value = rows.value.filter((other) => other !== reactive(line))),
  }
  lines.rows = first
  return lines
}
