let regions: Promise<string[]> | undefined

/** Reads the list that is installed with the client. Each line has a region, such as "11019 东城区". */
async function readRegions() {
  const reply = await fetch(`${import.meta.env.BASE_URL}static/source-regions.txt`)
  if (!reply.ok) throw new Error(`the list of source regions can't be read (${reply.status})`)
  const text = await reply.text()
  return [...text.matchAll(/^(\d{5}) +(.*\S)/gm)].map(([, code, name]) => `(${code})${name}`)
}

/** The regions, read only once. A failed read is tried again. */
export const getSourceRegions = () =>
  (regions ??= readRegions().catch((failure) => {
    regions = undefined
    throw failure
  }))
