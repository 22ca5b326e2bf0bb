import { ref } from 'vue'
import { $mMessage, basicinfo, helpPath } from '@/foundation'

interface SearchResult {
  snippet?: string
  reason?: string
  title?: string
  path?: string
}

export interface HelpEntry {
  snippet: string
  path: string
  address: string
}

export interface Line {
  id: number
  role: 'user' | 'assistant'
  text?: string
  loading?: boolean
  error?: boolean
  entries?: HelpEntry[]
}

/** Searches the help site. This site isn't part of the company's service: it doesn't get the user's token. */
async function search(question: string) {
  const host = basicinfo.aiSearchHost.replace(/\/+$/, '')
  const reply = await fetch(`${host}/search?q=${encodeURIComponent(question)}`, { signal: AbortSignal.timeout(20_000) })
  if (!reply.ok) throw new Error(`help search: ${reply.status}`)
  return (await reply.json()) as { total?: number; results?: SearchResult[] }
}

const entryOf = ({ snippet, reason, title, path = '' }: SearchResult): HelpEntry => ({
  snippet: snippet || reason || title || path,
  path,
  address: `${basicinfo.helpSite}/help/zh/${helpPath(path, basicinfo.helpSite)}.html`,
})

async function answerTo(question: string): Promise<Partial<Line>> {
  // The assistant speaks Chinese: untranslated.
  const [unknown, unavailable] = ['对不起，您的问题我不会', 'AI助手暂时不可用，请稍后再试']
  try {
    const { total, results } = await search(question)
    return total && results?.length ? { entries: results.map(entryOf) } : { text: unknown }
  } catch (failure) {
    console.warn(failure)
    return { text: unavailable, error: true }
  }
}

/** The questions and answers since the client was opened. */
export function useConversation() {
  const lines = ref<Line[]>([])
  const busy = ref(false)

  /** False if the question wasn't sent: the text then stays in the field. */
  function ask(text: string) {
    const question = text.trim()
    if (!question || busy.value) return false
    if (question.length <= 4) {
      $mMessage('输入过短', 'warning')
      return false
    }
    const id = Date.now()
    busy.value = true
    lines.value.push({ id, role: 'user', text: question }, { id: id + 1, role: 'assistant', loading: true })
    void answerTo(question).then((answer) => {
      // The user may have cleared the conversation meanwhile.
      const line = lines.value.find((line) => line.id === id + 1)
      if (line) Object.assign(line, answer, { loading: false })
      busy.value = false
    })
    return true
  }

  return { lines, busy, ask }
}
