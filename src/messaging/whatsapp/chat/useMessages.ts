import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { toastOnError, useTakeLatest } from '@/foundation/kit'
import { WAClientManager } from '../WAClientManager'
import { useWhatsapp } from '../useWhatsapp'
import { getMessages, messageOf } from '../whatsapp.api'
import type { WAMessage } from '../whatsapp.types'
import type { ChatPartner } from './partner'

const pageSize = 50
const inOrder = (one: WAMessage, other: WAMessage) => one.timestamp - other.timestamp || one.id - other.id

/** The stored messages of a partner, oldest first, with those that come in meanwhile. */
export function useMessages(partner: () => ChatPartner | undefined) {
  const messages = shallowRef<WAMessage[]>([])
  const contactId = computed(() => partner()?.waContact?.id ?? 0)
  const loading = ref(false)
  const failed = ref(false)
  /** No older messages are left to load. */
  const complete = ref(false)
  const takeLatest = useTakeLatest()

  /** Adds messages of this chat, each once: the chat and the synchronisation may both bring it. */
  function take(records: WAMessage[]) {
    const loaded = new Set(messages.value.map(({ messageid }) => messageid))
    const fresh = records.filter(({ contactid, messageid }) => contactid === contactId.value && !loaded.has(messageid))
    if (!fresh.length) return
    messages.value = [...messages.value, ...fresh].sort(inOrder)
  }

  const store = useWhatsapp()
  const shown = computed(() => {
    const sent = store.sendingStateOf(partner())?.sent ?? []
    const missing = sent.filter(({ messageid }) => !messages.value.some((message) => message.messageid === messageid))
    return missing.length ? [...messages.value, ...missing].sort(inOrder) : messages.value
  })

  async function read(oldest?: WAMessage) {
    loading.value = true
    failed.value = false
    try {
      const query = { contactid: contactId.value, size: pageSize, newid: String(oldest?.id ?? '') }
      const { data } = await takeLatest(getMessages(query))
      // None of the newest page is known, so messages are missing in between: start again with this page.
      const loaded = new Set(messages.value.map(({ id }) => id))
      if (!oldest && data?.length === pageSize && !data.some(({ id }) => loaded.has(id))) messages.value = []
      if (data && (oldest || !messages.value.length)) complete.value = data.length < pageSize
      take((data ?? []).map(messageOf))
    } catch (failure) {
      console.warn(failure)
      failed.value = true
    }
    loading.value = false
  }

  function reset() {
    messages.value = []
    complete.value = !contactId.value
    loading.value = failed.value = false
    if (contactId.value) void read()
    // Drops the answer that is still coming for the former partner.
    else void takeLatest(Promise.resolve())
  }
  watch([() => partner()?.key, contactId], reset, { immediate: true })

  const older = () => {
    if (!loading.value && !complete.value) void read(messages.value[0])
  }

  /** Loads all messages between the loaded ones and an older one; `contactid` may be that of a chat without partner. */
  async function loadDownTo({ id, contactid }: Pick<WAMessage, 'id' | 'contactid'>, replace = false) {
    if (messages.value.some((message) => message.id === id)) return
    const newid = replace ? '' : String(messages.value[0]?.id ?? '')
    loading.value = true
    const reply = await takeLatest(toastOnError(getMessages({ contactid, size: 9999, newid, oldid: String(id) })))
    loading.value = false
    const older = (reply?.data ?? []).map(messageOf).reverse()
    messages.value = replace ? older : [...older, ...messages.value]
  }

  const manager = WAClientManager.getInstance()
  const stops = [manager.on('message', take), manager.on('synchronised', () => contactId.value && void read())]
  onScopeDispose(() => stops.forEach((stop) => stop()))

  return {
    messages: shown,
    contactId,
    loading,
    failed,
    complete,
    older,
    take,
    loadDownTo,
    retry: () => read(messages.value[0]),
  }
}
