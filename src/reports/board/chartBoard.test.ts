// @vitest-environment happy-dom
import { choose, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { getBoardLink, getCards, renewBoardLink, saveCards } from './board.api'
import { chartKinds, gridArea, overlap } from './cards'
import ChartBoard from './ChartBoard.vue'

useOwnService()

// Cells are numbered row × 12 + column. In the crossing case 24 to 35 is the whole of row 2 and 5
// to 137 the whole of column 5; they share only cell 29, which is a corner of neither. 0 to 26 and
// 24 to 2 are the same 3 × 3 cells.
test.each([
  ['the whole board, from either corner', [0, 143], [143, 0], true],
  ['a rectangle inside another', [0, 143], [65, 66], true],
  ['two that cross, without a corner inside', [24, 35], [5, 137], true],
  ['falling and rising diagonals', [0, 26], [24, 2], true],
  ['side by side', [0, 26], [3, 27], false],
  ['one below another', [0, 26], [36, 38], false],
])('%s', (_, [start, end], [start2, end2], expected) => {
  const one = { start, end }
  const other = { start: start2, end: end2 }
  // Asked in both directions, as the answer must not depend on which rectangle comes first.
  expect([overlap(one, other), overlap(other, one)]).toEqual([expected, expected])
})

// Cells 14 and 39 are row 1, column 2 and row 3, column 3; 38 and 15 are the other two corners.
// Grid lines count from 1 and the end line lies behind the last cell, which gives 2 / 3 / 5 / 5.
test('the place of a rectangle doesn’t depend on the corners by which it is given', () => {
  expect([gridArea({ start: 14, end: 39 }), gridArea({ start: 38, end: 15 })]).toEqual([
    '2 / 3 / 5 / 5',
    '2 / 3 / 5 / 5',
  ])
})

/**
 * The labels count from 1, the stored cells from 0: row 2, column 2 is cell 13, and row 3, column
 * 4 is cell 27.
 */
const cell = (row: number, column: number) => press(`第${row}行第${column}列`)
const readPage = (link: string) => fetch(link).then((reply) => reply.text())

test('a board is laid out and saved, and its link shows it', async () => {
  const page = await openScreen(ChartBoard, { as: 'sales' })
  const numbers = () => page.findAll('.card').map((card) => card.text())
  await cell(2, 2)
  await press('添加')
  await see('请选择起始位置和结束位置')
  await cell(3, 4)
  await press('添加')
  // A click on a card does nothing. If a card lies between the two corners, the first corner is dropped.
  await cell(1, 3)
  await cell(2, 3)
  await cell(5, 3)
  await see('所选区域已被占用')
  // The refused area has dropped its first corner, so these two clicks are a new start. The same
  // cell as both corners makes a card of a single cell.
  await cell(12, 12)
  await cell(12, 12)
  await press('添加')
  expect(numbers()).toEqual(['1', '2'])

  await choose('图表类型', `${chartKinds.length}. ${chartKinds.at(-1)!.name}`, page.findAll('li')[0].element)
  await press('保存')
  await see('请选择图表类型后再保存！')
  // One card still has no kind, so nothing at all may have been stored, not even the finished
  // card.
  expect((await getCards()).data).toEqual([])
  await press('删除', page.findAll('.card')[1].element)
  await press('保存')
  await see('保存成功')
  expect((await getCards()).data).toEqual([{ start: 13, end: 27, code: 101 }])

  const copied: string[] = []
  const writeText = vi.fn(async (text: string) => void copied.push(text))
  // Puts a recorder in place of the clipboard, so that the test can open the copied links.
  Object.defineProperty(navigator, 'clipboard', { value: { writeText } })
  await press('复制链接')
  await see('已复制')
  // Cells 13 to 27 give the grid area 2 / 2 / 4 / 5. The bar of full width shows that the chart
  // has figures and not just a title.
  expect(await readPage(copied[0])).toMatch(/grid-area:2 \/ 2 \/ 4 \/ 5[^]*各国年度出运额[^]*<b style="width:100%"/)

  await press('重建链接')
  expect(await readPage(copied[0])).toContain('链接已失效')
  await press('复制链接')
  expect(await readPage(copied[1])).toContain('各国年度出运额')

  // Safari refuses, as the click is over when the link has come.
  writeText.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  await press('复制链接')
  await see('浏览器未能自动复制，请在此复制：')
  await press('复制')
  // Copying by hand must offer the existing link, not make a new one.
  expect(copied[2]).toBe(copied[1])
})

test.each(['manager', 'finance', 'buyer'])('%s can have a board with every kind of chart', async (as) => {
  await openScreen(ChartBoard, { as })
  // Stored directly, without the screen. Each card takes one cell of its own, 0 to 15, so none
  // overlap.
  await saveCards(chartKinds.map(({ code }, index) => ({ start: index, end: index, code })))
  const link = (await renewBoardLink()).data!
  expect((await getBoardLink()).data).toBe(link)
  const shown = await readPage(link)
  for (const { name } of chartKinds) expect(shown).toContain(name)
})
