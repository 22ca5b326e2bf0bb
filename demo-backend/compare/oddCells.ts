/** A cell as `write-excel-file` takes it. */
export type Cell = string | number | boolean | null | { value: number | Date; format: string; type?: typeof Date }

/**
 * Makes a real date cell, in contrast to dates written as text such as '2026-12-24 15:30'. The
 * text must be a plain ISO date: JavaScript reads that as midnight UTC, so the value doesn't
 * depend on the computer's time zone. The format only affects what a sheet shows. With `d-mmm`,
 * 2026-10-12 appears as 12-Oct without its year, though the cell still holds the full date. The
 * cell with 1e12 further down is written out by hand because it is a plain number under a date
 * format, not a `Date`.
 */
const day = (text: string, format: string): Cell => ({ value: new Date(text), type: Date, format })

/** What companies write into their sheets, untranslated. A function, as the clock is set before it is called. */
export const oddCells = (): Cell[] => [
  // nothing
  ...[null, ' ', '-', '--', '/', '—', '.', '?', '0', 0, 'N/A', 'n.a.', 'NA', 'none', 'null', 'NO', '无', '暂无', '待定', '#N/A'],
  // countries
  ...['US', 'USA', 'U.S.A.', 'UK', 'England', 'DE', 'Deutschland', 'Türkiye', 'TURKIYE', 'TR', 'IN', 'Côte d’Ivoire'],
  ...['Korea', 'Holland', 'Czechia', 'Viet Nam', 'UAE', 'EU', 'Namibia', '香港', 'HK', '中国', 'P.R. China', '台湾', '德国 Germany'],
  // numbers
  ...['12.500', '12,500', '0,750', '1.250,50', '1,250.00', '1 250', "1'250", '1e3', '100 pcs', '约100', '>100', '1/2', '１２', '-5'],
  ...['$17.20', 'US$1.35', 'USD 1.35', '€5', '6.00元', '¥6', '8.5%', '0.5%', '13%', '5 %', '12,5'],
  ...[0.13, 0.0035, 0.00502, 1.005, 13, 100, 1250.5, 18.920000000000002, -5, 2e27, 1e-7, 123456789012345680, true],
  // dates
  ...['2026/3/4', '2026-02-31', '13/06/2026', '05/06/2026', '03.04.2026', '24.12.26', '12-24', '10-12', '2026年3月4日', 'Dec 24, 2026'],
  ...['2026-12', '2026', '20261224', '2026-12-24 15:30', 46376.5, 46376],
  ...[day('2026-12-20', 'dd/mm/yyyy'), day('2026-10-12', 'd-mmm'), day('2026-05-06', 'yyyy-mm-dd')],
  { value: 1e12, format: 'dd/mm/yyyy' },
  // addresses, phones and websites
  ...['Ann <a@b.example>;', 'a@b.example', 'A@B.EXAMPLE', 'a@b.example; c@d.example', 'mailto:a@b.example', 'a@b', 'a b@c.example'],
  ...['+49 40 1234', '0049 40 1234', '010-12345678', 8613912345678, '13912345678/13812345678', 'www.acme.example', 'https://acme.example/x'],
  // codes and models
  ...['0402', { value: 402, format: '0000' }, 402, '1E5-22', '2E27', 'SL-120', 'sl-120', 8412345678905, '74hc595d', '1m', '1M', '5.10'],
  ...['P1001', 'p1001', ' P1001 ', 'P1001\n', 'P-1001', 'P1001, P1002', 'KH1001', 'kh1001', '350087654321 0001', 3500876543210001],
  // names
  ...['GROSS', 'Groß', 'Cerámicas Peñíscola S.L.', 'AZULEJOS DEL BAJIO SA DE CV', 'Harbour & Pine Trading Ltd', 'HARBOUR AND PINE TRADING LIMITED'],
  ...['ハンダ工業', 'constructor', '<b>x</b>', '=1+1', 'O’Neill', '"Acme"', '太阳能花园灯', 'Solar garden lantern', 'Amount', 'x'.repeat(300)],
  // totals
  ...['合计', '小计', 'Total', 'SUBTOTAL:', 'Total Care Ltd'],
  // units, currencies and other words of lists
  ...['个', 'PCS', 'pcs', 'pieces', 'pc', '套', 'SETS', '箱', 'CTN', '平方米', 'm²', 'SQM', 'kg', '千克', 'dozen', '打', 'yards'],
  ...['USD', 'usd', '$', '美元', 'EUR', '€', 'RMB', 'CNY', '人民币', 'FOB', 'fob ningbo'],
  ...['A', 'b', 'A级', 'VIP', '展会', 'Trade fair', '出口', 'export', '内销', 'Export & domestic', '工厂', 'factory'],
] // prettier-ignore
