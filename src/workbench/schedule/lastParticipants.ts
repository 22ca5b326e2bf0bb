import { ref } from 'vue'

/** Who took part in the last new entry is on offer for the next one. */
export const lastParticipants = ref<number[]>([])
