// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { abstractHtmlText, abstractImgSrc, isHtml, isHtmlImgTag, newlineToBr, parseImageLabel } from './markup'
import { bareAddress, isAddress, listOf } from './texts'
import { Util } from './util'
import { utils } from './utils'

// Restores the clock even if the test with fake timers fails halfway.
afterEach(() => vi.useRealTimers())

const { is_email, is_phonenumber } = Util.PatternRule

// A row has a name, the check, the texts it must accept and the texts it must refuse.
test.each<[string, (text: string) => boolean, string[], string[]]>([
  ['e-mail', is_email, ['li.wei-2@mail.example.com'], ['a+b@example.com', 'a..b@example.com', 'a@example', ' a@b.cc']],
  ['mobile number', is_phonenumber, ['13800138000'], ['1380013800', '23800138000', '13800138000\n']],
  ['e-mail of utils', utils.isEmail, ['a+b@example.com'], ['', 'a@b.c', 'a b@example.com']],
  [
    'address',
    isAddress,
    ['a+b@example.com', "o'brien@example.com", 'r&d@a-b.example'],
    ['a@example', 'a@b.example;c@d.example'],
  ],
  [
    'web address',
    utils.isWebsite,
    ['example.com', 'https://www.example.com/About us/'],
    ['Example.com', 'example.com:80', 'example.com/?a=1', 'example'],
  ],
  [
    'markup of utils',
    utils.isHtml,
    ['<!DOCTYPE  html>', 'a<br/>b', '< / DIV >', '<!-- x -->', '<img src="a">'],
    ['', 'a < b', '<brand>', '<custom>x</custom>'],
  ],
  ['element', isHtml, ['<B>x</b>', 'a <div class="x">y</div>'], ['<div>\n</div>', '<br>x</b>', 'x']],
  ['picture', isHtmlImgTag, ['<img src="x">'], ['<IMG src="x">', '<imgs>', '<img']],
])('%s', (_name, check, accepted, refused) => {
  expect(accepted.filter((text) => !check(text))).toEqual([])
  expect(refused.filter(check)).toEqual([])
})

test('a name is removed from an address, but a text with two addresses stays whole', () => {
  // The set collapses equal results, so a single differing address would make it larger than the
  // expected one.
  const single = ['a@x.example', 'Oak, Ann <a@x.example>; ', '"a@x.example" <a@x.example>', 'A@x.example<a@x.example>']
  expect(new Set(single.map(bareAddress))).toEqual(new Set(['a@x.example']))
  // In the first and third text, more than separators follows the first bracket; in the second,
  // the comma after an unbracketed "@" shows that another address follows.
  const several = ['Ann <a@x.example>; Ben <b@x.example>', 'a@x.example, Ben <b@x.example>', 'Ann <a@x.example>\nb@x.example'] // prettier-ignore
  expect(several.map(bareAddress)).toEqual(several)
})

test('lists may be typed with Chinese or English separators', () => {
  // A semicolon separates nothing here, so "VIP；A" stays one label; the empty entry between two
  // commas is dropped.
  expect(listOf('加急, 售后异常，，VIP；A ', ',，')).toEqual(['加急', '售后异常', 'VIP；A'])
  // Web addresses may contain commas, so these separate nothing here.
  expect(listOf(' a.com； https://b.com/?x=1,2;', ';；')).toEqual(['a.com', 'https://b.com/?x=1,2'])
  expect(listOf(null, ',，')).toEqual([])
})

test('sizes', () => {
  // 1,100,000 / 1024 is about 1074.22, and that / 1024 is about 1.05. Zero gives an empty text.
  expect([0, 1023, 1024, 1536, 1_100_000].map(Util.Byte2Size)).toEqual(['', '1023 B', '1 KB', '1.5 KB', '1.05 MB'])
  // There is no unit above TB, so the number grows past 1023 instead.
  expect(Util.Byte2Size(1024 ** 5)).toBe('1024 TB')
  // A text that is no number and a negative size both count as 0 here, and 1536 / 1024 = 1.5 is
  // rounded to 2.
  expect(['abc', -1, 1023, 1536, 1_073_741_824].map(utils.formatFileSize)).toEqual([
    '0 B',
    '0 B',
    '1023 B',
    '2 KB',
    '1.00 GB',
  ])
})

test('small helpers', () => {
  // `Number(' ')` is 0, so a blank text has to be refused separately.
  expect([utils.isValidNumber(' '), utils.isValidNumber('1.5'), utils.isPositiveNumber(null)]).toEqual([
    false,
    true,
    false,
  ])
  expect([Util.null2str(undefined), Util.null2str(0)]).toEqual(['', 0])
  // An empty text contains nothing, not even an empty part.
  expect([Util.stringIncludes('', ''), Util.stringIncludes('Li Wei', 'wei')]).toEqual([false, true])
  expect(['milano', 'ışık', 'GROSS'].map((typed) => Util.stringIncludes('MİLANO IŞIK Groß', typed))).toEqual([
    true,
    true,
    true,
  ])
  // "hammer" is the counter-check: ignoring accents must not make unrelated words match.
  expect(['nunez', 'Núñez', 'sahin', 'hammer'].map((typed) => Util.stringIncludes('José NÚÑEZ Şahin', typed))).toEqual([
    true,
    true,
    true,
    false,
  ])
  expect(Util.stringIncludes('M8×40', 'm8*40')).toBe(true)
  expect(Util.guid()).not.toBe(Util.guid())
})

test('generated text becomes lines of the mail editor', () => {
  expect(newlineToBr('a\n\nb', false)).toBe('a<br>b')
  expect(newlineToBr('a\r\n\r\nb', false)).toBe('a<br>b')
  // Empty paragraphs are kept, while the `<br>` between two paragraphs in the next case are
  // dropped.
  expect(newlineToBr('a<p>&nbsp;</p><p>&nbsp;</p>', false)).toBe('a<p>&nbsp;</p><p>&nbsp;</p>')
  expect(newlineToBr('<p>a</p><br><br>\n<p>b</p>', false)).toBe('<p>a</p>\n<p>b</p>')
})

test('pictures and texts are taken out of markup', () => {
  // `data-src` must not be taken for `src`, and single quotes count as well.
  expect(abstractImgSrc(`<p><img alt="x" data-src="no" src='https://a/b.png'></p>`)).toBe('https://a/b.png')
  expect(abstractImgSrc('<p>none</p>')).toBe('')
  // The second `div` is left out, whereas the paragraphs of the next case all become lines.
  expect(abstractHtmlText('<div>a<b>b</b></div><div>c</div>')).toBe('ab')
  expect(abstractHtmlText('<p><b>Lin</b><br>Velmora</p><p>Ningbo</p>')).toBe('Lin\nVelmora\nNingbo')
  const option = parseImageLabel({ chooseLabel: 'Logo:<img src="https://a/b.png" width="20">' })
  expect(option).toEqual({
    chooseLabel: 'Logo:https://a/b.png',
    label: 'Logo:https://a/b.png',
    image: 'https://a/b.png',
    tag: 'Logo',
  })
})

test('a burst of calls runs once, with the last arguments and its receiver', () => {
  vi.useFakeTimers()
  const screen = {
    shown: [] as number[],
    load: Util.throttle(function (this: { shown: number[] }, n: number) {
      // `this` is `screen` only if the wrapper passes its receiver on.
      this.shown.push(n)
    }),
  }
  screen.load(1)
  vi.advanceTimersByTime(400)
  screen.load(2)
  // The call at 400 ms restarts the wait of 500 ms, so the function is due at 900 ms; this stops
  // at 899.
  vi.advanceTimersByTime(499)
  expect(screen.shown).toEqual([])
  vi.advanceTimersByTime(1)
  expect(screen.shown).toEqual([2])
})
