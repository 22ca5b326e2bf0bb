import { computed, shallowRef, watch } from 'vue'
import { departmentNames, getOptions, getUserTree } from '../../server/options'

interface Person {
  id: number
  cname: string
}

/** Names of people in a list of choices; people with the same name get their departments, which are read only then. */
export function usePeopleNames(people: () => readonly Person[] | null | undefined) {
  const namesakes = computed(() => {
    const names = (people() ?? []).map(({ cname }) => cname)
    return new Set(names.filter((name, at) => names.indexOf(name) !== at))
  })
  const departments = shallowRef(new Map<number, string>())
  watch(
    namesakes,
    async ({ size }) => {
      if (size) departments.value = new Map(departmentNames(await getOptions(getUserTree).catch(() => [])))
    },
    { immediate: true },
  )
  return ({ id, cname }: Person) =>
    [cname, namesakes.value.has(cname) && departments.value.get(id)].filter(Boolean).join(' · ')
}
