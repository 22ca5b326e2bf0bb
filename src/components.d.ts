import type * as Kit from 'element-plus'

type Components = Pick<typeof Kit, Extract<keyof typeof Kit, `El${string}`>>

/* eslint-disable @typescript-eslint/no-explicit-any */
interface CellScope {
  /** A table doesn't tell its columns what its rows are. */
  row: any
  column: any
  $index: number
}

declare module 'vue' {
  /** The control kit's components, which templates use by name. */
  interface GlobalComponents extends Omit<Components, 'ElTableColumn'> {
    ElTableColumn: new () => {
      $props: InstanceType<typeof Kit.ElTableColumn>['$props']
      $slots: { default?(scope: CellScope): any; header?(scope: Omit<CellScope, 'row'>): any }
    }
    RouterLink: (typeof import('vue-router'))['RouterLink']
    RouterView: (typeof import('vue-router'))['RouterView']
  }
  interface GlobalDirectives {
    vLoading: typeof Kit.ElLoadingDirective
  }
}
