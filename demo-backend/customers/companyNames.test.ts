/*
 * Checks which spellings of a company name count as the same, as a part, or as different.
 */
import { expect, test } from 'vitest'
import { compareNames } from './companyNames'

// Legal forms only conflict if the shorter list has one that the longer lacks: "Acme Co., Ltd" has
// ltd and co, "Acme Ltd." just ltd, so they agree, while AG and GmbH don't. "TERRAZA AZUL
// IMPORTACIO" has 23 characters, enough for a cut-off name, but "Li" must be a whole word.
test.each([
  ['Kessler Licht', 'KESSLER LICHT GMBH', 'same'],
  ['Casa Ginestra S.r.l.', 'CASA GINESTRA SRL', 'same'],
  ['Harbour & Pine Trading Ltd', 'HARBOUR AND PINE TRADING LIMITED', 'same'],
  ['Acme Co., Ltd', 'Acme Company Limited', 'same'],
  ['Acme Co., Ltd', 'Acme Ltd.', 'same'],
  ['Lärchenwald Freizeit GmbH', 'LAERCHENWALD FREIZEIT', 'same'],
  ['Bøgelund Import ApS', 'BOGELUND IMPORT APS', 'same'],
  ['Casa Jacaranda S.A. de C.V.', 'CASA JACARANDA SA DE CV', 'same'],
  ['Latarnia Handel Sp. z o.o.', 'LATARNIA HANDEL SP ZOO', 'same'],
  ['Tres Nopales S. de R.L. de C.V.', 'TRES NOPALES', 'same'],
  ['Peña & Hijos S.L.U.', 'PENA Y HIJOS SL', 'same'],
  ['Yıldız Mobilya San. ve Tic. Ltd. Şti.', 'YILDIZ MOBILYA LTD STI', 'same'],
  ['Yıldız Mobilya San. Tic. Ltd. Şti.', 'Yıldız Mobilya Sanayi ve Ticaret Limited Şirketi', 'same'],
  ['Yıldız Mobilya San. ve Tic. A.Ş.', 'Yıldız Mobilya Ltd. Şti.', undefined],
  ['宁波光明贸易有限公司', '宁波光明贸易', 'same'],
  ['ﾊﾟﾝﾀﾞ工業', 'パンダ工業', 'same'],
  ['ハンダ工業', 'パンダ工業', undefined],
  ['バンダ工業', 'パンダ工業', undefined],
  ['ร้านดี', 'ร้านดู', undefined],
  ['光明贸易', '宁波光明贸易有限公司', 'part'],
  ['Kessler', 'Kessler Licht GmbH', 'part'],
  ['Terraza Azul Importaciones S.L.', 'TERRAZA AZUL IMPORTACIO', 'part'],
  ['Kessler AG', 'Kessler GmbH', undefined],
  ['Kessler Licht', 'Kessler Bau', undefined],
  ['Li Ltd', 'Lidl Trading Ltd', undefined],
  ['', 'Kessler', undefined],
  ['Ltd', 'Kessler Ltd', undefined],
])('the names "%s" and "%s"', (one, other, expected) => {
  // Both directions are compared, because the result must not depend on which name comes first.
  expect([compareNames(one, other), compareNames(other, one)]).toEqual([expected, expected])
})
