import { ref, shallowReactive, shallowRef } from 'vue'
import type { GraphList, GraphMessage, GraphNode, GraphPage } from '../graph/graph.types'
import { sdk } from '../useFacebook'

type Reference = Pick<GraphNode, 'id'>

/** The content is read later, by a request of its own. */
export interface ConversationMessage extends Reference {
  content?: GraphMessage
}

/** The Messenger conversation between a person and a page. */
export function useConversation(facebookId: string, page: () => GraphPage | undefined) {
  /** Oldest first. */
  const messages = shallowRef<ConversationMessage[]>([])
  const loadingPrevious = ref(false)
  let next: string | undefined
  const token = () => page()?.access_token ?? ''

  async function readContent(message: ConversationMessage) {
    const found = await sdk.getConversationMessageItem(message.id, token())
    if (found.success) message.content = found
  }

  /**
   * Entries for the messages that aren't listed yet; their contents are read in this order. A message may come twice:
   * when it is sent, and by push.
   */
  function newEntries(found: Reference[]) {
    const added = found
      .filter(({ id }) => !messages.value.some((message) => message.id === id))
      .map(({ id }) => shallowReactive<ConversationMessage>({ id }))
    added.forEach(readContent)
    return added
  }

  /** Facebook lists the newest first, so their contents are read first, too: they are in view. */
  function addOlder({ data, paging }: GraphList<Reference>) {
    messages.value = [...newEntries(data).reverse(), ...messages.value]
    next = paging?.next
  }
  const push = (id: string) => (messages.value = [...messages.value, ...newEntries([{ id }])])

  return {
    messages,
    loadingPrevious,
    push,

    clear() {
      messages.value = []
      next = undefined
    },

    async open() {
      if (messages.value.length > 1) return messages.value.filter(({ content }) => !content).forEach(readContent)
      loadingPrevious.value = true
      const found = await sdk.getConversationList(page()?.id ?? '', facebookId, token())
      const conversation = found.success ? found.data[0] : undefined
      const read = conversation && (await sdk.getConversationMessages(conversation.id, token()))
      if (read?.success && read.messages) addOlder(read.messages)
      loadingPrevious.value = false
    },

    /** One page at a time. */
    async older() {
      if (!next || loadingPrevious.value) return
      loadingPrevious.value = true
      // The address begins with Facebook's origin and API version, which the client adds itself.
      const found = await sdk.getUrl(next.replace(/^.*?\/v\d+\.\d+\//, ''))
      if (found.success) addOlder(found)
      loadingPrevious.value = false
    },

    /** True if the message has been sent. */
    async send(text: string) {
      const content = { recipient: { id: facebookId }, messaging_type: 'RESPONSE', message: { text } }
      const sent = await sdk.postDataToUrl(`${page()?.id}/messages?access_token=${token()}`, content)
      if (!sent.success || !sent.message_id) return false
      push(sent.message_id)
      return true
    },
  }
}
