// @vitest-environment happy-dom
import { choose, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getBoardLink, getCards, renewBoardLink, saveCards } from './board.api'
import { chartKinds, gridArea, overlap } from './cards'
import ChartBoard from './ChartBoard.vue'

useOwnService()

test.each([
  ['the whole board, from either corner', [0, 143], [143, 0], true],
  ['one around another', [0, 143], [65, 66], true],
  ['one across another, no corner inside', [24, 35], [5, 137], true],
  ['falling and rising diagonals', [0, 26], [24, 2], true],
  ['side by side', [0, 26], [3, 27], false],
  ['one below another', [0, 26], [36, 38], false],
])('%s', (_, [start, end], [start2, end2], expected) => {
  const one = { start, end }
  const other = { start: start2, end: end2 }
  expect([overlap(one, other), overlap(other, one)]).toEqual([expected, expected])
})

test('a rectangle has its place whichever corners name it', () => {
  expect([gridArea({ start: 14, end: 39 }), gridArea({ start: 38, end: 15 })]).toEqual([
    '2 / 3 / 5 / 5',
    '2 / 3 / 5 / 5',
  ])
})

const cell = (row: number, column: number) => press(`第${row}行第${column}列`)
const read = (link: string) => fetch(link).then((reply) => reply.text())

test('a board is laid out, saved and seen behind its link', async () => {
  const page = await openScreen(ChartBoard, { as: 'sales' })
  const numbers = () => page.findAll('.card').map((card) => card.text())
  await cell(2, 2)
  await press('添加')
  await see('请选择起始位置和结束位置')
  await cell(3, 4)
  await press('添加')
  // A click on a card changes nothing; one across it drops the first corner.
  await cell(1, 3)
  await cell(2, 3)
  await cell(5, 3)
  await see('所选区域已被占用')
  await cell(12, 12)
  await cell(12, 12)
  await press('添加')
  expect(numbers()).toEqual(['1', '2'])

  await choose('图表类型', `${chartKinds.length}. ${chartKinds.at(-1)!.name}`, page.findAll('li')[0].element)
  await press('保存')
  await see('请选择图表类型后再保存！')
  expect((await getCards()).data).toEqual([])
  await press('删除', page.findAll('.card')[1].element)
  await press('保存')
  await see('保存成功')
  expect((await getCards()).data).toEqual([{ start: 13, end: 27, code: 101 }])

  const copied: string[] = []
  Object.defineProperty(navigator, 'clipboard', { value: { writeText: async (text: string) => copied.push(text) } })
  await press('复制链接')
  await see('已复制')
  expect(await read(copied[0])).toMatch(/grid-area:2 \/ 2 \/ 4 \/ 5[^]*各国年度出运额[^]*<b style="width:100%"/)

  await press('重建链接')
  expect(await read(copied[0])).toContain('链接已失效')
  await press('复制链接')
  expect(await read(copied[1])).toContain('各国年度出运额')
})

test.each(['manager', 'finance', 'buyer'])('every kind of chart can be drawn for %s', async (as) => {
  await openScreen(ChartBoard, { as })
  await saveCards(chartKinds.map(({ code }, index) => ({ start: index, end: index, code })))
  const link = (await renewBoardLink()).data!
  expect((await getBoardLink()).data).toBe(link)
  const shown = await read(link)
  for (const { name } of chartKinds) expect(shown).toContain(name)
})
