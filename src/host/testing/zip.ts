import { crc32 } from 'node:zlib'

/** A zip archive of stored entries. A name may carry file attributes: `{ 'link': ['target', 0o120777] }`. */
export function zipOf(files: Record<string, string | [content: string, mode: number]>) {
  const parts: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const [name, value] of Object.entries(files)) {
    const [content, mode] = typeof value === 'string' ? [value, 0o100644] : value
    const [path, data] = [Buffer.from(name), Buffer.from(content)]
    const common = Buffer.alloc(26)
    common.writeUInt16LE(20, 0)
    common.writeUInt32LE(crc32(data), 10)
    common.writeUInt32LE(data.length, 14)
    common.writeUInt32LE(data.length, 18)
    common.writeUInt16LE(path.length, 22)
    const rest = Buffer.alloc(14)
    rest.writeUInt32LE((mode << 16) >>> 0, 6)
    rest.writeUInt32LE(offset, 10)
    const entry = [Buffer.from('PK\x03\x04'), common, path, data]
    parts.push(...entry)
    directory.push(Buffer.from('PK\x01\x02'), Buffer.from([0x14, 3]), common, rest, path)
    offset += entry.reduce((sum, part) => sum + part.length, 0)
  }
  const list = Buffer.concat(directory)
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06')
  end.writeUInt16LE(Object.keys(files).length, 8)
  end.writeUInt16LE(Object.keys(files).length, 10)
  end.writeUInt32LE(list.length, 12)
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...parts, list, end])
}
