import type * as Kit from 'element-plus'

type Components = Pick<typeof Kit, Extract<keyof typeof Kit, `El${string}`>>

declare module 'vue' {
  /** Element Plus: templates use its components by name, without an import. */
  interface GlobalComponents extends Components {
    RouterLink: (typeof import('vue-router'))['RouterLink']
    RouterView: (typeof import('vue-router'))['RouterView']
  }
  interface GlobalDirectives {
    vLoading: typeof Kit.ElLoadingDirective
  }
}
