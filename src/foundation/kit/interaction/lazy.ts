import { defineComponent, h, ref, shallowRef, type Component } from 'vue'
import { $mMessage } from '../../util/toast'
import FailedState from '../details/FailedState.vue'

type Load<C> = () => Promise<{ default: C }>

/** A component whose file is loaded when it is first drawn; if that fails, a button tries again. */
export function lazy<C extends Component>(load: Load<C>): C {
  const piece = shallowRef<C>()
  const failed = ref(false)

  async function fetch() {
    failed.value = false
    try {
      piece.value = (await load()).default
    } catch (failure) {
      console.error(failure)
      failed.value = true
    }
  }

  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots }) {
      if (!piece.value) void fetch()
      return () =>
        piece.value
          ? h(piece.value, attrs, slots)
          : failed.value
            ? h(FailedState, { piece: true, onRetry: fetch })
            : h('i', { class: 'lazy-placeholder' })
    },
  }) as unknown as C
}

/**
 * A dialog whose file is loaded when it first opens, by its `v-model` or because it is drawn at all; if that fails, the user reads
 * so, and the dialog counts as closed.
 */
export function lazyDialog<C extends Component>(load: Load<C>): C {
  const dialog = shallowRef<C>()

  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots }) {
      let opened = false

      async function open() {
        opened = true
        try {
          dialog.value ??= (await load()).default
        } catch (failure) {
          console.error(failure)
          $mMessage('页面加载失败', 'error')
          opened = false
          for (const name of ['onUpdate:modelValue', 'onClosed'])
            (attrs[name] as ((open: boolean) => void) | undefined)?.(false)
        }
      }

      return () => {
        if (!opened && (attrs.modelValue || !('modelValue' in attrs))) void open()
        return opened && dialog.value ? h(dialog.value, attrs, slots) : undefined
      }
    },
  }) as unknown as C
}
