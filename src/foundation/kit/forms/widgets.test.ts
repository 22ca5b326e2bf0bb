// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { ElDropdownItem, ElFormItem, ElMessageBox } from 'element-plus'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, reactive, ref } from 'vue'
import { LostRequest } from '../../server/send'
import { delOssFile, upload2oss, type UploadResult } from '../../server/uploads'
import { $mMessage, $tmMessage } from '../../util/toast'
import { avatarColour } from '../details/avatarColour'
import AppDialog from './AppDialog.vue'
import DateField from './DateField.vue'
import DateRange from './DateRange.vue'
import EditableText from './EditableText.vue'
import FileCard from '../files/FileCard.vue'
import FileDrop from '../files/FileDrop.vue'
import FormDialog from './FormDialog.vue'
import FormGrid from './FormGrid.vue'
import { isAccepted } from '../files/isAccepted'
import LoadBox from '../details/LoadBox.vue'
import MenuButton from '../lists/MenuButton.vue'
import { lensSide, needsLens } from '../files/magnifier'
import NumberField from './NumberField.vue'
import OptionSelect from './OptionSelect.vue'
import PeriodFields from './PeriodFields.vue'
import RecordPicker from '../lists/RecordPicker.vue'
import { renameFile, type FileEntry } from '../files/renameFile'
import SearchBox from '../lists/SearchBox.vue'
import SidePanel from '../details/SidePanel.vue'
import StepField from './StepField.vue'
import StoredField from './StoredField.vue'
import SuggestInput from './SuggestInput.vue'
import TagEditor from './TagEditor.vue'
import { useSubmit } from './useSubmit'
import { windowSize } from '../interaction/windowSize'

// Vitest hoists these mocks above the imports, so the components imported here already get them. A
// deletion succeeds unless told otherwise, while `upload2oss` gives undefined until a test
// supplies an implementation.
vi.mock('../../server/uploads', () => ({ delOssFile: vi.fn(async () => true), upload2oss: vi.fn() }))
vi.mock('../../util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// Clearing forgets the recorded calls but keeps implementations: `delOssFile` goes on resolving to
// true, and an implementation that one test gives to `upload2oss` is still there in the tests
// after it.
beforeEach(() => vi.clearAllMocks())

test.each([
  ['abc', '#1e9977'],
  ['UN', '#dc904f'],
  ['', undefined],
])('the name %j has the colour %s', (name, colour) => expect(avatarColour(name)).toBe(colour))

test('a renamed file keeps its ending, and the name before its last change is known', () => {
  // Types several names one after another into the same entry, so that `oldname` can be checked
  // after a chain of changes and not just after one.
  const rename = (name: string, ...typed: string[]) => {
    const entry: FileEntry = { name }
    for (const newname of typed) renameFile(Object.assign(entry, { newname }))
    return [entry.name, entry.oldname]
  }
  expect(rename('report.pdf', 'summary')).toEqual(['summary.pdf', 'report.pdf'])
  expect(rename('report.pdf', 'summary.pdf')).toEqual(['summary.pdf', 'report.pdf'])
  // An ending counts only with its dot, so "summarypdf" still gets ".pdf" added. The next case
  // shows that its case matters, too: "summary.PDF" doesn't end in ".pdf" and becomes
  // "summary.PDF.pdf".
  expect(rename('report.pdf', 'summarypdf')).toEqual(['summarypdf.pdf', 'report.pdf'])
  expect(rename('report.pdf', 'summary.PDF')).toEqual(['summary.PDF.pdf', 'report.pdf'])
  // The chain runs report.pdf, summary.pdf, final.pdf. The repeated "final" and the empty name
  // change nothing, so they must not overwrite `oldname`, which stays "summary.pdf".
  expect(rename('report.pdf', 'summary', 'final', 'final', '')).toEqual(['final.pdf', 'summary.pdf'])
  expect(rename('README', 'notes')).toEqual(['notes', 'README'])
})

test('the lens covers 540 pixels of a picture that is larger than its box', () => {
  // The picture is shown at a quarter of its size, as 1600 / 400 = 4, so 540 of its own pixels
  // take up 540 / 4 = 135 on the screen.
  expect(lensSide({ width: 1600, height: 1200 }, { width: 400, height: 300 })).toBe(135)
  // The limit itself still fits: at 400 wide no lens is needed, at 401 it is.
  expect([300, 400, 401].map((side) => needsLens({ width: side, height: 200 }, 400))).toEqual([false, false, true])
})

test.each([
  ['a.PDF', 'application/pdf', '.pdf, .docx', true],
  ['a.png', 'image/png', 'image/*', true],
  ['a.svg', '', 'image/*', false],
  ['a.exe', '', '.pdf,image/*', false],
  ['a.exe', '', undefined, true],
])('%s of type %j where %j is accepted: %s', (name, type, accept, accepted) =>
  expect(isAccepted({ name, type }, accept)).toBe(accepted),
)

test('a keyword is searched once: at Enter, or when the field is left', async () => {
  vi.useFakeTimers()
  // With the document reported as focused, a blur means that the user went elsewhere on the page,
  // and not that the whole window lost the focus.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const box = mount(SearchBox)
  const input = box.find('input')
  // The clock is moved on after the blur, so that a search which a timer starts late is counted as
  // well. Without this, a second search after Enter could go unnoticed.
  const leave = async () => {
    await input.trigger('blur')
    vi.advanceTimersByTime(1000)
  }
  const searches = () => box.emitted('search')?.length ?? 0
  await input.trigger('focus')
  await leave()
  // Passing through the field without typing must not search.
  expect(searches()).toBe(0)
  await input.trigger('focus')
  await input.setValue('pine')
  await input.trigger('keydown', { key: 'Enter' })
  await leave()
  expect(searches()).toBe(1)
  await input.trigger('focus')
  await input.setValue('harbour')
  await leave()
  expect(searches()).toBe(2)
  vi.useRealTimers()
})

test('tags: no empty ones, none twice, lists are cut, and what is still typed or refused stays unsaved', async () => {
  // The first save is refused and later ones succeed, so one test covers both what stays after a
  // refusal and what is replaced after a success.
  const store = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  const editor = mount(TagEditor, { props: { content: 'a,, b,a', quickTags: ['样品单'], store } })
  const tags = () => editor.findAll('.el-tag').map((tag) => tag.text()).join() // prettier-ignore
  const input = editor.find('input')
  // In turn: a name between blanks, the first of them a full-width one, is trimmed; "a" is there
  // already; a blank alone is no tag; and a list is cut at the western and at the Chinese comma,
  // where its "new" is dropped as a repetition.
  for (const typed of ['　new ', 'a', ' ', '加急, 售后，new']) {
    await input.setValue(typed)
    await input.trigger('keydown', { key: 'Enter' })
  }
  for (let press = 0; press < 2; press++) await editor.find('.quick').trigger('click')
  // A stored repetition is shown as it came, so "a" appears twice; only the empty part of "a,,
  // b,a" is gone. The second press on the quick tag has added nothing.
  expect(tags()).toBe('a,b,a,new,加急,售后,样品单')
  // Index 2 is the second "a" of a, b, a. Taking it out must leave the first one in place.
  await editor.findAll('.el-tag__close')[2].trigger('click')

  await input.setValue('last')
  const save = async () => {
    await editor.find('.el-button').trigger('click')
    await flushPromises()
  }
  // This save is refused, so the content that arrives next must not replace the user's tags.
  // "last" was never confirmed by Enter, but saving has made a tag of it.
  await save()
  await editor.setProps({ content: 'theirs' })
  expect(tags()).toBe('a,b,new,加急,售后,样品单,last')
  await save()
  await editor.setProps({ content: 'stored' })
  expect(tags()).toBe('stored')
  // The second save sends the same text as the refused one, so nothing was lost in between. The
  // blank before "b" shows here alone, as `text()` trims the tags above: stored tags are sent back
  // unchanged.
  expect(store.mock.calls).toEqual([['a, b,new,加急,售后,样品单,last'], ['a, b,new,加急,售后,样品单,last']])
})

test('tags that a colleague has stored meanwhile stay', async () => {
  const store = vi.fn().mockResolvedValue(true)
  // The newer state lacks "a" and has "theirs" in addition. The user's own change, adding "mine",
  // is applied to that state: a tag that the colleague removed doesn't come back, and the one he
  // added isn't overwritten.
  const read = async () => ({ ok: true, data: { label: 'b,theirs' } })
  const editor = mount(TagEditor, { props: { content: 'a,b', store, read } })
  await editor.find('input').setValue('mine')
  await editor.find('.el-button').trigger('click')
  await flushPromises()
  expect(store).toHaveBeenCalledWith('b,mine,theirs')
})

test('a tag typed into a form counts without an Enter, also where the form holds the tags', async () => {
  // The parent feeds each update back as `content`, as a form does with v-model. The editor has to
  // cope with its own tags coming back to it.
  const content = ref('a')
  const editor = mount(() =>
    h(TagEditor, {
      content: content.value,
      'onUpdate:content': (now) => (content.value = now!),
      quickTags: ['售后异常'],
    }),
  )
  await editor.find('input').setValue('b，c')
  await editor.find('input').trigger('blur')
  expect(content.value).toBe('a,b,c')

  // The typed text is the beginning of the quick tag. Choosing the quick tag uses it up, so the
  // blur that follows must not add "售后" as a tag of its own.
  await editor.find('input').setValue('售后')
  await editor.find('.quick').trigger('click')
  await editor.find('input').trigger('blur')
  expect(content.value).toBe('a,b,c,售后异常')
  const crosses = editor.findAll('.el-tag').map((tag) => tag.find('.el-tag__close').exists())
  // "a" was there when the editor was mounted and has no cross; the three tags added since can be
  // taken out again.
  expect(crosses).toEqual([false, true, true, true])
})

test('an editable text is stored when it is left, unless Escape or emptying it brought the stored one back', async () => {
  const store = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  const text = mount(EditableText, {
    props: { value: 7.1, store, number: true, required: '汇率必须大于0', label: '汇率' },
  })
  // The value changes before the text is first touched, so editing has to begin with 7.2 and not
  // with the 7.1 of the mount.
  await text.setProps({ value: 7.2 })
  await text.trigger('mouseenter')
  const input = text.find('input')
  // Gives the text shown, whether it counts as unsaved, and how often it has been stored so far.
  // The last number is a running total, not the count of this one blur.
  const leave = async () => {
    await input.trigger('blur')
    await flushPromises()
    return [input.element.value, text.getComponent(StoredField).vm.unsaved, store.mock.calls.length]
  }
  expect(await leave()).toEqual(['7.2', false, 0])
  await input.setValue('7.3')
  await input.trigger('keydown', { key: 'Escape' })
  expect(await leave()).toEqual(['7.2', false, 0])
  expect($mMessage).not.toHaveBeenCalled()
  // Emptying a required field isn't stored: the message appears and 7.2 returns. Escape, just
  // before, did the same without a message.
  await input.setValue('')
  expect(await leave()).toEqual(['7.2', false, 0])
  expect($mMessage).toHaveBeenCalledWith('汇率必须大于0', 'error')
  await input.setValue('7.3')
  // The first store is refused, so 7.3 stays in the field as unsaved. Leaving again without typing
  // tries once more, and that brings the total to 2.
  expect(await leave()).toEqual(['7.3', true, 1])
  expect(await leave()).toEqual(['7.3', false, 2])
  expect(store).toHaveBeenCalledWith(7.3)
  // First the stored value comes back from the parent, then a newer one from elsewhere. The field
  // must take over 7.4 and not store anything when it is left, so the total stays at 2.
  await text.setProps({ value: 7.3 })
  await text.setProps({ value: 7.4 })
  expect(await leave()).toEqual(['7.4', false, 2])
})

test('no sign within a file name hides its real ending', () => {
  // U+202E makes the text after it run from right to left: "offer" followed by "fdp.exe" would be
  // displayed as "offerexe.pdf". The sign must be gone from the visible name and from the tooltip
  // alike.
  const card = mount(FileCard, { props: { fobj: { name: 'offer\u202efdp.exe', url: 'u/1' } } })
  expect([card.get('.name').text(), card.get('.name').attributes('title')]).toEqual(['offerfdp.exe', 'offerfdp.exe'])
})

test('a stored file goes only when its record has let it go', async () => {
  const fobj = { name: 'a.pdf', url: 'u/1', size: 1536 }
  // Three presses meet a refusal, a failure and a consent. A rejected promise has to count like
  // false, or a file could vanish that its record still refers to.
  const beforeDelete = vi.fn().mockResolvedValueOnce(false).mockRejectedValueOnce(new Error()).mockResolvedValue(true)
  const card = mount(FileCard, { props: { fobj, delbtnShow: true, beforeDelete } })
  // Sizes are counted in steps of 1024: 1536 / 1024 = 1.5.
  expect(card.text()).toContain('1.5 KB')
  const press = async () => {
    await card.findAll('.el-button').at(-1)!.trigger('click')
    await flushPromises()
    return [card.emitted('delFile')?.length ?? 0, vi.mocked(delOssFile).mock.calls.length]
  }
  expect([await press(), await press(), await press()]).toEqual([[0, 0], [0, 0], [1, 1]]) // prettier-ignore
})

test('uploads: no form is stored before the last has ended, nor without one that failed; records keep their files until saved', async () => {
  // Keeps the two ends of each upload by file name, so that the test decides when an upload ends
  // and how. Its keys also tell which files were sent at all.
  const ends: Record<string, { resolve(stored: UploadResult): void; reject(failure: Error): void }> = {}
  vi.mocked(upload2oss).mockImplementation(
    ([file]) =>
      new Promise((resolve, reject) => (ends[file.name] = { resolve: (stored) => resolve([stored]), reject })),
  )
  const files = ref([{ name: 'old.pdf', url: 'u/old' }])
  const urls = () => files.value.map((file) => file.url)
  const stored = vi.fn(async () => undefined)
  const here = ref(true)
  const form = mount(
    {
      components: { FileDrop, FormGrid },
      // `useSubmit` runs inside `setup`, as it takes the current component from there; through
      // that component `submit` finds out what it must wait for before it calls `stored`.
      setup: () => ({ files, here, ...useSubmit(stored) }),
      template: `<FormGrid :inert="busy"><FileDrop v-if="here" ref="drop" v-model="files" accept=".pdf" /></FormGrid>
        <button class="save" @click="submit()" />`,
    },
    { attachTo: document.body },
  )
  // Waits for the drop to be handled, not for the uploads, which stay open until the test ends
  // them.
  const dropped = async (...names: string[]) => {
    const files = names.map((name) => new File(['x'], name))
    await form.find('.zone').trigger('drop', { dataTransfer: { files } })
  }
  /** How often the form has been stored after a click. */
  const save = async () => {
    await form.find('.save').trigger('click')
    await flushPromises()
    return stored.mock.calls.length
  }
  await dropped('a.pdf', 'b.pdf', 'c.pdf', 'd.exe')
  expect(Object.keys(ends)).toEqual(['a.pdf', 'b.pdf', 'c.pdf'])
  expect($tmMessage).toHaveBeenCalledWith(expect.stringContaining('d.exe'), 'error', 5000)

  // This click isn't over: it waits in `submit` for the three uploads. When c.pdf fails, it has to
  // end without storing, so the total is still 0 after the next click.
  expect(await save()).toBe(0)
  for (const name of ['a.pdf', 'b.pdf']) ends[name].resolve({ name, url: `u/${name}`, size: 1 })
  ends['c.pdf'].reject(new Error('lost'))
  await flushPromises()
  expect(urls()).toEqual(['u/old', 'u/a.pdf', 'u/b.pdf'])
  expect(form.find('.upload.failed').text()).toContain('c.pdf')
  expect(await save()).toBe(0)
  expect($mMessage).toHaveBeenCalledTimes(2)
  // Taking the failed file out removes the obstacle; the two good uploads are then stored with the
  // form.
  await form.findAll('.upload .el-button').at(-1)!.trigger('click')
  expect(await save()).toBe(1)

  await dropped('late.pdf')
  // `submit` sets `busy` at the click, while the action itself waits for late.pdf. The form is
  // handed `busy` as `inert` but must not become inert yet.
  expect(await save()).toBe(1)
  // Until it is there, one can write on.
  expect(form.find('form').attributes('inert')).toBeUndefined()
  ends['late.pdf'].resolve({ name: 'late.pdf', url: 'u/late.pdf', size: 1 })
  await flushPromises()
  // The total rises to 2 without a further click: the waiting one goes on as soon as the upload
  // has ended, and by then the new file is in the list.
  expect([stored.mock.calls.length, urls().at(-1)]).toEqual([2, 'u/late.pdf'])

  const remove = () => form.findAll('.file-card')[0].findAll('.el-button').at(-1)!.trigger('click')
  // The first card is the old file, which its stored record may still name, so it is just set
  // aside. The next press hits a.pdf, which was uploaded here, and that is deleted at once.
  // `deleteReleased` later deletes what was set aside.
  await remove()
  expect(delOssFile).not.toHaveBeenCalled()
  await remove()
  expect(vi.mocked(delOssFile).mock.calls).toEqual([['u/a.pdf']])
  await (form.vm.$refs.drop as { deleteReleased(): Promise<void> }).deleteReleased()
  expect(vi.mocked(delOssFile).mock.calls.at(-1)![0]).toBe('u/old')

  // The form doesn't wait for what has gone with its field.
  await dropped('e.pdf')
  // The upload of e.pdf is never ended in this test. If the removed field were still waited for,
  // the click below would never store. The tick lets Vue remove the field before the click.
  here.value = false
  await nextTick()
  expect(await save()).toBe(3)
  form.unmount()
})

test('a place for a single file refuses what its screen refuses, and a second one until the first is taken out', async () => {
  const files = ref<UploadResult[]>([])
  const drop = mount({
    components: { FileDrop },
    setup: () => ({
      files,
      check: (file: File) => (file.name.endsWith('.xlsx') ? undefined : { warning: '只能选择xlsx文件' }),
      store: ({ name }: File) =>
        name === 'lost.xlsx' ? Promise.reject(new Error()) : Promise.resolve({ name, url: `s/${name}`, size: 1 }),
    }),
    template: '<FileDrop v-model="files" single :check="check" :store="store" />',
  })
  // a.XLSX fails the screen's check, which looks for lower case. lost.xlsx fails while it is
  // stored and must not occupy the place, or a.xlsx couldn't follow. b.xlsx then finds the place
  // taken.
  for (const name of ['a.XLSX', 'lost.xlsx', 'a.xlsx', 'b.xlsx']) {
    await drop.find('.zone').trigger('drop', { dataTransfer: { files: [new File(['x'], name)] } })
    await flushPromises()
  }
  expect(files.value.map((file) => file.url)).toEqual(['s/a.xlsx'])
  expect(drop.text()).not.toContain('lost.xlsx')
  expect(vi.mocked($tmMessage).mock.calls.map(([text, type]) => [text, type])).toEqual([
    ['只能选择xlsx文件', 'warning'],
    ['只能上传一个文件!', 'warning'],
  ])
  await drop.findAll('.file-card .el-button').at(-1)!.trigger('click')
  // A file that went through the screen's own `store` is just dropped from the list; `delOssFile`
  // isn't called for it.
  expect([files.value, vi.mocked(delOssFile).mock.calls]).toEqual([[], []])
})

test('one click sends all failed files again, asks before one that may be stored, and leaves out what is too large', async () => {
  // Status 0 means that no answer came. For the request marked `readOnly` nothing can have been
  // stored, so it is repeated without a question; the doubtful one needs the user's consent.
  // Status 413 says that the file is too large, and sending it again would not help.
  const failures: Record<string, LostRequest> = {
    cut: new LostRequest('https://a.test/api/uploadfile/upload', 0, { readOnly: true }),
    large: new LostRequest('https://a.test/api/uploadfile/upload', 413),
    doubtful: new LostRequest('https://a.test/api/product/uploadProductFile2', 0),
  }
  const store = vi.fn(async ({ name }: File) => {
    throw failures[name]
  })
  const drop = mount(FileDrop, { props: { store } })
  const dropped = Object.keys(failures).map((name) => new File(['x'], name))
  await drop.find('.zone').trigger('drop', { dataTransfer: { files: dropped } })
  await flushPromises()
  // `ElMessageBox.confirm` rejects when the user declines and resolves when he agrees: the first
  // question is answered with no, later ones with yes.
  const asked = vi
    .spyOn(ElMessageBox, 'confirm')
    .mockRejectedValueOnce('cancel')
    .mockResolvedValue('' as never)
  const retry = drop.findAll('.upload .el-button').filter((button) => button.text() === '重试')
  expect(retry).toHaveLength(2)
  // `mockClear` forgets the former calls but keeps the implementation that throws, so the result
  // holds the files of this one click.
  const sentAgain = async () => {
    store.mockClear()
    await retry[0].trigger('click')
    await flushPromises()
    return store.mock.calls.map(([{ name }]) => name)
  }
  // A no holds back the whole click, even the file that needed no question. After a yes, the one
  // button sends both files.
  expect([await sentAgain(), await sentAgain()]).toEqual([[], ['cut', 'doubtful']])
  expect(asked).toHaveBeenCalledTimes(2)
})

test('the window tells of its size once a frame', async () => {
  const told: number[][] = []
  // Notes the old and the new width of each notice. Ten resizes within a frame must give a single
  // pair that leads from the width at the start straight to 910.
  const leave = windowSize.subscribe((size, before) => told.push([before.width, size.width]))
  const start = window.innerWidth
  for (let width = 901; width <= 910; width++) {
    Object.assign(window, { innerWidth: width })
    window.dispatchEvent(new Event('resize'))
  }
  await new Promise((resolve) => requestAnimationFrame(resolve))
  // After unsubscribing, one more resize and a full frame must add nothing to the list.
  leave()
  window.dispatchEvent(new Event('resize'))
  await new Promise((resolve) => requestAnimationFrame(resolve))
  expect(told).toEqual([[start, 910]])
})

test('a select shows the texts of stored values before it was ever opened', async () => {
  const options = [
    { id: 1, name: '有效' },
    { id: 2, name: '无效' },
  ]
  // Mounts the select while its options are still on their way and supplies them afterwards, as a
  // slow request would. `multiple` takes a list of ids, whose texts then stand side by side.
  const shown = async (modelValue: unknown, multiple = false) => {
    const select = mount(OptionSelect<(typeof options)[0]>, {
      props: { options: [], value: 'id', label: 'name', placeholder: '有效性' },
      attrs: { 'model-value': modelValue, multiple },
    })
    // An id is no name for what is still on its way.
    expect(select.text()).not.toMatch(/\d/)
    await select.setProps({ options })
    expect(select.find('input').attributes('aria-label')).toBe('有效性')
    return select.text()
  }
  expect([await shown(2), await shown([1, 2], true), await shown(undefined)]).toEqual(['无效', '有效无效', '有效性'])
})

test('an opened menu keeps the keyboard on its first entry once it has faded in, and Tab closes it', async () => {
  // Test utils replace transitions by default; they are switched on here because the focus has to
  // survive the real fading in. Focus also needs an element that is attached to the document.
  const menu = mount(MenuButton, {
    props: { label: '操作' },
    slots: { default: () => ['导入', '导出'].map((name) => h(ElDropdownItem, () => name)) },
    attachTo: document.body,
    global: { stubs: { transition: false } },
  })
  await menu.find('button').trigger('click')
  await new Promise((resolve) => setTimeout(resolve, 300))
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('导入'))
  // The list is remembered before Tab is pressed, since the focused entry may no longer lead to it
  // afterwards.
  const list = document.activeElement!.closest<HTMLElement>('.el-popper')!
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', code: 'Tab', bubbles: true }))
  await vi.waitFor(() => expect(list.style.display).toBe('none'))
  menu.unmount()
})

test('a select keeps the keyboard when its last choice is taken away', async () => {
  const attrs = { modelValue: ['首单'], multiple: true }
  const select = mount(OptionSelect<string>, { props: { options: ['首单'] }, attrs, attachTo: document.body })
  const field = select.find('input').element
  field.focus()
  // The value is passed as an attribute and not as a declared prop, hence the cast.
  await select.setProps({ modelValue: [] } as object)
  expect(document.activeElement).toBe(field)
})

// Both numbers are totals of `load` since the mount. With "changed", reopening on the same query
// leaves the total at 1, and a new `payName` raises it to 2; with "always", it rises at each
// reopening.
test.each([
  ['changed', 1, 2],
  ['always', 2, 3],
  [undefined, 0, 0],
] as const)('a picker searches by itself when that is asked for (%s)', async (searches, again, changed) => {
  const query = reactive({ index: 1, size: 10, payName: 'a' })
  const list = reactive({ rows: [], busy: false, failed: false, query, load: vi.fn() })
  const picker = mount(RecordPicker, { props: { title: '', list: list as never, searches, modelValue: true } })
  async function reopen() {
    await picker.setProps({ modelValue: false })
    await picker.setProps({ modelValue: true })
    return list.load.mock.calls.length
  }
  expect(await reopen()).toBe(again)
  query.payName = 'b'
  expect(await reopen()).toBe(changed)
})

test("a date field that was visited still has its screen's looks", async () => {
  // The scope id is what a scoped style gives a screen: Vue puts it on the root element of a
  // child. The field changes its root when it is clicked, and the new one must carry both the id
  // and the class.
  const Screen = Object.assign(
    defineComponent(() => () => h(DateField, { class: 'day' })),
    { __scopeId: 'data-v-x' },
  )
  const screen = mount(Screen, { attachTo: document.body })
  expect(screen.find('.day[data-v-x]').exists()).toBe(true)
  await screen.find('input').trigger('click')
  await vi.waitFor(() => expect(screen.find('.el-date-editor.day[data-v-x]').exists()).toBe(true))
  screen.unmount()
})

test('a form in which nothing was filled in stays untouched, whatever its rules say about that', async () => {
  const error = ref('')
  const form = () => h(ElFormItem, { error: error.value }, () => h('input'))
  const dialog = mount(FormDialog, { props: { title: '公告' }, slots: { default: form } })
  const unsaved = dialog.getComponent(AppDialog).props('unsaved')!
  // The field is looked up in the document, as the dialog's content needn't lie within the mounted
  // wrapper.
  const field = document.querySelector<HTMLInputElement>('.form-dialog input')!
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }))
  // The message appears inside the form and changes its text, but it isn't input, so the form must
  // still count as untouched.
  error.value = '请输入标题'
  await vi.waitUntil(() => document.body.textContent.includes('请输入标题'))
  expect(unsaved()).toBe(false)
  // No input event is sent, so `unsaved` can't rely on events: it has to read the field when it is
  // asked.
  field.value = '放假'
  expect(unsaved()).toBe(true)
  dialog.unmount()
})

// Today is 26 December 2026. A bare "1-20" means the coming January, but with `sought` the past
// one, unless `since` rules that out. "12-20" is already over, so `ahead` moves it to 2027. A time
// alone keeps the day of the present value, the 24th, and not today's.
test.each([
  ['1-20', {}, '2027-01-20'],
  ['3-15', { past: true }, '2026-03-15'],
  ['12-20', { ahead: true }, '2027-12-20'],
  ['1-20', { sought: true }, '2026-01-20'],
  ['1-15', { sought: true, since: '2026-12-25' }, '2027-01-15'],
  ['9:30', { type: 'datetime' as const, modelValue: '2026-12-24 16:00' }, '2026-12-24 09:30'],
])('"%s", typed in December into a date field with %o, is %s', async (text, kind, expected) => {
  // Only the date is faked. Real timers have to go on, or `waitUntil` would never end.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-26T10:00') })
  const set = vi.fn()
  const field = mount(DateField, { props: { ...kind, 'onUpdate:modelValue': set }, attachTo: document.body })
  await field.find('input').trigger('click')
  // The click replaces the plain input by the date editor. The text has to go into the new one, so
  // the input is looked up again afterwards.
  await vi.waitUntil(() => field.find('.el-date-editor input').exists())
  await field.find('input').setValue(text)
  await field.find('input').trigger('change')
  expect(set).toHaveBeenLastCalledWith(expected)
  field.unmount()
  vi.useRealTimers()
})

type Typed = [field: 0 | 1, text: string][]
// A year that is left out depends on today for the beginning and on the beginning for the end. On
// 9 January 2027, "12.1" is December 2026; after a beginning of 2023-12-29, "1-2" is 2024-01-02,
// the first such day after it.
test.each<[string, string[], Typed, string[]]>([
  ['2026-12-26', ['2023-11-01', '2023-11-30'], [[0, '2023-12-29'], [1, '1-2']], ['2023-12-29', '2024-01-02']], // prettier-ignore
  ['2026-12-26', ['2023-11-01', '2023-11-30'], [[0, '1.1'], [1, '3.31']], ['2026-01-01', '2026-03-31']], // prettier-ignore
  ['2027-01-09', ['2023-11-01', '2023-11-30'], [[0, '12.1'], [1, '12.31']], ['2026-12-01', '2026-12-31']], // prettier-ignore
  // An end that was taken for next year's follows a beginning that is corrected after it; any other stays.
  ['2026-12-26', ['2026-10-01', '2026-10-31'], [[1, '9-30'], [0, '9-1']], ['2026-09-01', '2026-09-30']], // prettier-ignore
  ['2026-12-26', ['2026-10-01', '2026-10-31'], [[1, '10-5'], [0, '2025-10-1']], ['2025-10-01', '2026-10-05']], // prettier-ignore
])('on %s, a period of %j in which %j is typed is %j', async (now, former, typed, expected) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now + 'T10:00') })
  const days = ref(former)
  const set = vi.fn((now) => (days.value = now))
  const range = mount(() => h(DateRange, { modelValue: days.value, 'onUpdate:modelValue': set }), {
    attachTo: document.body,
  })
  // A function, because the inputs are replaced when the range is first entered; elements kept
  // from before would be dead.
  const fields = () => range.findAll('input')
  await fields()[0].trigger('focusin')
  await vi.waitUntil(() => range.find('[aria-expanded]').exists())
  for (const [field, text] of typed) {
    fields()[field].element.focus()
    await fields()[field].setValue(text)
    await fields()[field].trigger('change')
  }
  expect(days.value).toEqual(expected)
  // When the beginning is typed first, it isn't passed on until the end is there too, so a screen
  // doesn't search for a half-changed period.
  if (!typed[0][0]) expect(set).toHaveBeenCalledTimes(1)
  range.unmount()
  vi.useRealTimers()
})

test('in a period of two fields, too, the end follows a beginning that is corrected later', async () => {
  const days = reactive<Record<'start' | 'end', unknown>>({ start: '2023-10-01', end: '2023-10-31' })
  const period = mount(
    () => h(PeriodFields, { start: `${days.start}`, end: `${days.end}`, 'onUpdate:end': (day) => (days.end = day) }),
    { attachTo: document.body },
  )
  await period.findAll('input')[1].trigger('click')
  await vi.waitUntil(() => period.find('.el-date-editor input').exists())
  await period.findAll('input')[1].setValue('9-30')
  await period.findAll('input')[1].trigger('change')
  // 30 September lies before the beginning on 2023-10-01, so the next year's is taken. Once the
  // beginning moves to 2023-09-01, the same day fits into 2023, and the end goes back by a year.
  expect(days.end).toBe('2024-09-30')
  days.start = '2023-09-01'
  await nextTick()
  expect(days.end).toBe('2023-09-30')
  period.unmount()
})

test('a press beside the text of a field, or on its unit, leads into it; a date shows its calendar', async () => {
  const screen = mount(() => [h(NumberField, { unit: 'USD' }), h(DateField, { class: 'day' })], {
    attachTo: document.body,
  })
  await screen.get('.el-input__suffix').trigger('click')
  expect(document.activeElement).toBe(screen.get('.number-field input').element)
  await screen.get('.day .el-input__wrapper').trigger('click')
  await vi.waitFor(() => expect(document.querySelector('.el-date-picker')).toBeTruthy())
  screen.unmount()
})

test('the keyboard enters a field with suggestions as any other: what is typed replaces its text', async () => {
  const screen = mount(SuggestInput, {
    props: { modelValue: 'Ningbo' },
    attrs: { fetchSuggestions: () => [] },
    attachTo: document.body,
  })
  screen.get('input').element.focus()
  await vi.waitFor(() => expect(screen.find('.el-autocomplete').exists()).toBe(true))
  await nextTick()
  const { selectionStart, selectionEnd } = screen.get('input').element
  // "Ningbo" has six letters, so 0 to 6 means that the whole text is selected and the next key
  // replaces it. The input is read anew, as the focus has exchanged it.
  expect([selectionStart, selectionEnd]).toEqual([0, 6])
  screen.unmount()
})

test('suggestions come by a click, the down key or a cleared text, but not by the focus: a dialog gives it to its first field', async () => {
  const fetchSuggestions = vi.fn(() => [{ value: 'Ningbo' }])
  const screen = mount(SuggestInput, {
    props: { modelValue: 'Ning' },
    attrs: { fetchSuggestions, debounce: 0 },
    attachTo: document.body,
  })
  const isOpen = () => screen.get('.el-autocomplete').attributes('aria-expanded') === 'true'
  const field = () => screen.get('input')
  field().element.focus()
  await vi.waitFor(() => expect(document.activeElement?.closest('.el-autocomplete')).toBeTruthy())
  // Leaves time for an unwanted request to show up, as with a debounce of 0 it would come almost
  // at once.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(fetchSuggestions).not.toHaveBeenCalled()
  const ways = [
    () => field().trigger('click'),
    () => field().trigger('keydown', { key: 'ArrowDown', code: 'ArrowDown' }),
    () => field().setValue(''),
  ]
  // Each round ends with the field focused and its list closed, which is where the next way has to
  // start. The focus that returns must not open the list either.
  for (const open of ways) {
    await open()
    await vi.waitFor(() => expect(isOpen()).toBe(true))
    field().element.blur()
    await vi.waitFor(() => expect(isOpen()).toBe(false))
    field().element.focus()
    await nextTick()
    expect(isOpen()).toBe(false)
  }
  screen.unmount()
})

test('Home and End move the cursor in a field with suggestions; one that the arrows have marked is taken by Tab', async () => {
  const places = [{ value: 'Ningbo' }, { value: 'Shanghai' }]
  const fetchSuggestions = (_typed: string, show: (found: object[]) => void) => show(places)
  const set = vi.fn()
  const screen = mount(SuggestInput, {
    props: { modelValue: '', 'onUpdate:modelValue': set },
    attrs: { fetchSuggestions, debounce: 0 },
    attachTo: document.body,
  })
  screen.get('input').element.focus()
  await vi.waitFor(() => expect(screen.find('.el-autocomplete').exists()).toBe(true))
  await screen.get('input').trigger('click')
  await vi.waitFor(() => expect(document.body.textContent).toContain('Shanghai'))
  for (const key of ['Home', 'End']) {
    // The event has to be cancelable, or `defaultPrevented` would stay false whatever the field
    // did. Were it prevented, the browser wouldn't move the cursor.
    const press = new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true })
    screen.get('input').element.dispatchEvent(press)
    expect(press.defaultPrevented).toBe(false)
  }
  for (const key of ['ArrowDown', 'ArrowDown', 'Tab']) await screen.get('input').trigger('keydown', { key, code: key })
  // Two presses of the down key mark the second place. Marking alone must not change the value:
  // the one update comes with Tab.
  expect(set.mock.calls).toEqual([['Shanghai']])
  screen.unmount()
})

test('Escape leads out of a field first, then out of the detail', async () => {
  const open = ref(true)
  const panel = mount(
    () =>
      h(SidePanel, { modelValue: open.value, 'onUpdate:modelValue': (now) => (open.value = now) }, () => h('input')),
    { attachTo: document.body },
  )
  const states = []
  panel.get('input').element.focus()
  for (let press = 0; press < 2; press++) {
    // The key goes to whatever has the focus at that moment: first the input, which gives it up,
    // and then an element outside it, from where Escape closes the panel.
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    states.push(open.value)
  }
  expect(states).toEqual([true, false])
  panel.unmount()
})

test('what is typed into a detail outlasts a lost request for its newer state, and its record, which is said to be gone', async () => {
  const read = reactive({ data: 1 as unknown, busy: false, failed: false, refusal: '', reload: vi.fn() })
  const box = mount(LoadBox, {
    props: { of: read },
    slots: { default: () => h('input') },
    global: { directives: { loading: {} } },
  })
  await box.find('input').setValue('typed')
  read.failed = true
  await nextTick()
  // The input is looked up again, so a newly built one would be found empty. That "typed" is still
  // there shows that the content was kept and the alert put beside it.
  expect([box.find('input').element.value, box.find('[role=alert]').exists()]).toEqual(['typed', true])
  Object.assign(read, { failed: false, refusal: '已被删除' })
  await nextTick()
  expect([box.find('input').element.value, box.get('[role=alert]').text()]).toEqual(['typed', '已被删除'])
})

test.each([
  ['400', 30],
  ['2.5', 30],
  ['45', 45],
  ['', null],
])('"%s" days of at most 365: none are made of what is too large', async (typed, expected) => {
  const days = ref<number | null>(30)
  const shown = mount(() =>
    h(StepField, { modelValue: days.value, 'onUpdate:modelValue': (now) => (days.value = now!), max: 365 }),
  )
  await shown.get('input').setValue(typed)
  await shown.get('input').trigger('change')
  // After a refusal the model is still 30, so no new value comes from outside to correct the
  // display; the field has to put its old text back itself. Emptying is allowed and gives null
  // without a message.
  expect([days.value, shown.get('input').element.value]).toEqual([expected, String(expected ?? '')])
  const said = vi.mocked($tmMessage).mock.calls.map(([text]) => text)
  expect(said).toEqual(expected === 30 ? ['请输入0到365之间的整数'] : [])
})
