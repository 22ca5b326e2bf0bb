/*
 * Lets a user send files from a phone that isn't logged in. 'UWP/getQrcode' keeps a random key
 * with the user and the kind of file in `grants`, and the page at `/phone` posts each chosen file
 * with that key. The upload action stores the file for the key's user and pushes the result to him
 * together with the key. 'UWP/getRecentFileList' answers from the same stored uploads.
 */
import { randomBytes } from 'node:crypto'
import { pushCodes } from '../../src/foundation/util/pushKinds'
import { recognised } from '../finance/recognition'
import { actions, data, openActions, page, pages, rawBody, refuse } from '../actions'
import { storeFile } from '../files'
import { push } from '../push'
import { collection, type Row } from '../records'
import { dateAgo, now } from '../time'
import { readFor } from '../wording'

interface PhoneUpload extends Row {
  user_id: number
  /** The kind of files that the screen with the QR code wants. It also determines the push message. */
  type: number
  name: string
  url: string
  size: number
  gmt_create: string
}

const uploads = collection<PhoneUpload>('phoneUploads')

/** A phone isn't logged in: the key in the QR code's address tells for an hour whose files it sends. */
const grants = new Map<string, { user_id: number; type: number; ends: number }>()

/**
 * An unknown key and an expired one get the same refusal. The time has to be compared here, as
 * expired grants stay in the map until the next QR code is requested.
 */
function grantOf(key: unknown) {
  const grant = grants.get(String(key))
  return grant && grant.ends > Date.now() ? grant : refuse('二维码已失效，请重新获取')
}

/** The page for the phone. It has both languages, so it stays untranslated. */
const form = (key: string) => `<!doctype html><html lang="zh"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>Velmora</title>
<style>body{font:16px/1.6 sans-serif;margin:48px 24px;text-align:center}label{display:block;padding:20px;border-radius:8px;
background:#0094ff;color:#fff}input{display:none}</style>
<label>选择文件 / Choose files<input type="file" multiple></label><p role="status"></p>
<script>
const status = document.querySelector('p')
document.querySelector('input').onchange = async ({ target }) => {
  for (const file of target.files) {
    const body = new FormData()
    body.append('file', file)
    const reply = await fetch('/api/UWP/phoneUpload?key=${key}', { method: 'POST', body }).then((r) => r.json())
    status.textContent = reply.url ? '✓ ' + file.name : reply.state_text
  }
}
</script></html>`

actions({
  'UWP/getQrcode'({ args, user, origin }) {
    for (const [key, { ends }] of grants) if (ends < Date.now()) grants.delete(key)
    const key = randomBytes(16).toString('hex')
    // User and kind are fixed here, so the phone can't choose them. The key serves for several
    // uploads until it ends.
    grants.set(key, { user_id: user.id, type: Number(args.type), ends: Date.now() + 3600_000 })
    return data(`${origin}/phone?key=${key}`)
  },

  'UWP/getRecentFileList'({ args, user }) {
    const recent = uploads.filter(
      ({ user_id, type, gmt_create }) => user_id === user.id && type === Number(args.type) && gmt_create >= dateAgo(1),
    )
    // An invoice is answered as in its push message: as text.
    if (recent.length && Number(args.type) === 1) {
      // Only the last of the recent uploads is answered, even if there are several.
      return data({ code: pushCodes.phoneInvoice, data: JSON.stringify(recognised(recent.at(-1)!.url)) })
    }
    return data(recent.reverse())
  },
})

openActions({
  async 'UWP/phoneUpload'({ args, files }) {
    const { user_id, type } = grantOf(args.key)
    const [file] = files
    if (!file) refuse('请选择文件')
    const url = storeFile(file.name, Buffer.from(await file.arrayBuffer()))
    const stored = uploads.add({ user_id, type, name: file.name, url, size: file.size, gmt_create: now() })
    const key = String(args.key)
    if (type === 1) push(user_id, { kind: 'phoneInvoice', data: readFor(user_id, () => recognised(url)), key })
    else push(user_id, { kind: 'phoneFile', data: stored, key })
    // The page's script looks for `url` at the top level of this answer. Without one, it shows
    // `state_text`.
    return rawBody(stored)
  },
})

pages({
  phone({ args }) {
    // Has to come before `form`, which writes the key into the script as it is: only a key that
    // was handed out gets that far.
    grantOf(args.key)
    return page(form(args.key))
  },
})
