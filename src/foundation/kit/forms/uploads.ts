import { computed, inject, onScopeDispose, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'

const key: InjectionKey<Set<Ref<boolean>>> = Symbol('uploads')

/** Called by what stands around places for files: tells whether some are on their way in it. */
export function provideUploads() {
  const uploads = shallowReactive(new Set<Ref<boolean>>())
  const uploading = computed(() => [...uploads].some(({ value }) => value))
  tellUploads(uploading)
  provide(key, uploads)
  return () => uploading.value
}

/** Called by a place for files. */
export function tellUploads(uploading: Ref<boolean>) {
  const uploads = inject(key, undefined)
  uploads?.add(uploading)
  onScopeDispose(() => uploads?.delete(uploading))
}
