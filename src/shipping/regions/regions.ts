let regions: Promise<string[]> | undefined

/** The list belongs to the installation: one region a line, "11019 东城区". */
async function readRegions() {
  const reply = await fetch(`${import.meta.env.BASE_URL}static/source-regions.txt`)
  if (!reply.ok) throw new Error(`the list of source regions can't be read (${reply.status})`)
  const text = await reply.text()
  return [...text.matchAll(/^(\d{5}) +(.*\S)/gm)].map(([, code, name]) => `(${code})${name}`)
}

/** Read once; after a failure again. */
export const getSourceRegions = () =>
  (regions ??= readRegions().catch((failure) => {
    regions = undefined
    throw failure
  }))
