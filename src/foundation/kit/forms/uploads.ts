import { inject, onScopeDispose, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'

const key: InjectionKey<Set<Ref<boolean>>> = Symbol('uploads')

/** Called by what must not close while files are on their way in it. */
export function provideUploads() {
  const uploads = shallowReactive(new Set<Ref<boolean>>())
  provide(key, uploads)
  return () => [...uploads].some(({ value }) => value)
}

/** Called by a place for files. */
export function tellUploads(uploading: Ref<boolean>) {
  const uploads = inject(key, undefined)
  uploads?.add(uploading)
  onScopeDispose(() => uploads?.delete(uploading))
}
