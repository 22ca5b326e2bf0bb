import { defineComponent, h, ref, shallowRef, watch, type Component } from 'vue'
import { $mMessage } from '../util/toast'
import FailedState from './FailedState.vue'

type Load<C> = () => Promise<{ default: C }>

/** A piece that is fetched when it is first drawn; if that fails, it offers to try again. */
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
        piece.value ? h(piece.value, attrs, slots) : failed.value ? h(FailedState, { onRetry: fetch }) : undefined
    },
  }) as unknown as C
}

/** A dialog that is fetched when it first opens; if that fails, it says so and counts as closed. */
export function lazyDialog<C extends Component>(load: Load<C>): C {
  const dialog = shallowRef<C>()

  return defineComponent({
    inheritAttrs: false,
    props: { modelValue: Boolean },
    emits: ['update:modelValue'],
    setup(props, { attrs, slots, emit }) {
      const opened = ref(false)
      const set = (open: boolean) => emit('update:modelValue', open)

      async function open() {
        opened.value = true
        try {
          dialog.value ??= (await load()).default
        } catch (failure) {
          console.error(failure)
          $mMessage('页面加载失败', 'error')
          opened.value = false
          set(false)
        }
      }

      watch(
        () => props.modelValue,
        (wanted) => wanted && !opened.value && open(),
        { immediate: true },
      )
      return () =>
        opened.value && dialog.value
          ? h(dialog.value, { ...attrs, modelValue: props.modelValue, 'onUpdate:modelValue': set }, slots)
          : undefined
    },
  }) as unknown as C
}
