import { ref } from 'vue'

/** The participants of the last new entry, offered for the next one. */
export const lastParticipants = ref<number[]>([])
