import { computed, watch } from 'vue'

const lengths = { 英文: [150, 300, 400], 中文: [300, 400, 600] }
const names = ['短', '中', '长']

/** The lengths that an AI can be asked for in the brief's language. When that changes, the `usual` one is chosen. */
export function useTextLength(brief: { language: keyof typeof lengths; textLength: number }, usual: '短' | '中') {
  watch(
    () => brief.language,
    (language) => (brief.textLength = lengths[language][names.indexOf(usual)]),
  )
  return computed(() => lengths[brief.language].map((value, index) => ({ value, name: names[index] })))
}
