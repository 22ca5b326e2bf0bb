// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $http, useRootStore } from '@/foundation'
import CustomerSearches from './CustomerSearches.vue'

// The fourth form is the one under test, so the order of the forms matters. Requests are answered
// by a mock, and the spy on `newTabEvent` records the tab instead of opening it.
test('customs data are searched from the home screen by six digits or by a name', async () => {
  setActivePinia(createPinia())
  vi.spyOn($http, 'get').mockResolvedValue({ kind: 'data', ok: true, data: true })
  const opened = vi.spyOn(useRootStore(), 'newTabEvent').mockReturnValue(true)
  const search = mount(CustomerSearches).findAll('form')[3]
  for (const [typed, query] of [
    [' 940540 ', { hsCode: '940540', goodsName: '' }],
    ['9405401', { hsCode: '', goodsName: '9405401' }],
  ] as const) {
    await search.get('input').setValue(typed)
    await search.trigger('submit')
    await flushPromises()
    // The same form is sent twice, so only the last call counts. The field that isn't used must be
    // an empty text.
    expect(opened).toHaveBeenLastCalledWith(expect.objectContaining({ query: { ...query, search: true } }))
  }
})
