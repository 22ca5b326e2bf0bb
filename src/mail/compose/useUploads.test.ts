// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { uploadAttachment } from '../mail.api'
import { useUploads } from './useUploads'

vi.mock('../mail.api', () => ({ uploadAttachment: vi.fn(), addBigFile: vi.fn() }))

const MiB = 1024 * 1024
const file = (size: number) => ({ name: 'a.pdf', size }) as File

test('a mail carries 60 MiB at most, with what is still on its way, and waits for that', async () => {
  // The second file has no size and counts as 0, so the mail starts with 20 MiB.
  const { attachment, settled } = useUploads(() => [
    { name: 'b', url: 'b', size: 20 * MiB },
    { name: 'c', url: 'c' },
  ])
  // The limit for one file excludes 40 MiB itself, although 20 + 40 would just fit the total.
  expect(attachment.check(file(40 * MiB))).toBe('单个文件大小不能超过40MB')

  let fail = () => {}
  vi.mocked(uploadAttachment).mockReturnValueOnce(new Promise((_, reject) => (fail = () => reject(new Error()))))
  const first = new AbortController()
  // Counts from this call on, before the upload ends: 20 + 10 + 30 is exactly 60 MiB.
  const lost = attachment.store(file(10 * MiB), () => {}, first.signal)
  expect(attachment.check(file(30 * MiB))).toBeUndefined()
  expect(attachment.check(file(30 * MiB + 1))).toBe('总附件不能超过60M')

  const waiting = settled()
  fail()
  await expect(lost).rejects.toThrow()
  expect(await waiting).toBe(false)
  // A failed file keeps its 10 MiB until its signal aborts.
  first.abort()
  expect(await settled()).toBe(true)
  expect(attachment.check(file(30 * MiB + 1))).toBeUndefined()
})
