/**
 * Each line has the zoom from which its towns are named, then code of the country, names (untranslated) and position of
 * each town.
 */
const table = `
3 US New York|纽约 40.71 -74.01; GB London|伦敦 51.51 -0.13; FR Paris|巴黎 48.86 2.35; DE Berlin|柏林 52.52 13.40
3 ES Madrid|马德里 40.42 -3.70; RU Moscow|莫斯科 55.76 37.62; CN Beijing|北京 39.90 116.41; JP Tokyo|东京 35.68 139.69
3 IN Delhi|德里 28.61 77.21; BR São Paulo|圣保罗 -23.55 -46.63; AU Sydney|悉尼 -33.87 151.21; EG Cairo|开罗 30.04 31.24
3 ZA Cape Town|开普敦 -33.92 18.42; MX Mexico City|墨西哥城 19.43 -99.13; US Los Angeles|洛杉矶 34.05 -118.24
3 AR Buenos Aires|布宜诺斯艾利斯 -34.60 -58.38; NG Lagos|拉各斯 6.52 3.38; KE Nairobi|内罗毕 -1.29 36.82
3 CA Toronto|多伦多 43.65 -79.38; AE Dubai|迪拜 25.20 55.27; SG Singapore|新加坡 1.35 103.82; PE Lima|利马 -12.05 -77.04
5 US Chicago|芝加哥 41.88 -87.63; US Houston|休斯敦 29.76 -95.37; US Miami|迈阿密 25.76 -80.19; US Seattle|西雅图 47.61 -122.33
5 US Denver|丹佛 39.74 -104.99; US Atlanta|亚特兰大 33.75 -84.39; US San Francisco|旧金山 37.77 -122.42
5 US Portland|波特兰 45.52 -122.68; US Boston|波士顿 42.36 -71.06; US Philadelphia|费城 39.95 -75.17
5 CA Vancouver|温哥华 49.28 -123.12; CA Montreal|蒙特利尔 45.50 -73.57; CA Halifax|哈利法克斯 44.65 -63.58
5 GB Bristol|布里斯托尔 51.45 -2.59; GB Manchester|曼彻斯特 53.48 -2.24; GB Edinburgh|爱丁堡 55.95 -3.19; IE Dublin|都柏林 53.35 -6.26
5 IE Cork|科克 51.90 -8.47; DE Hamburg|汉堡 53.55 9.99; DE Munich|慕尼黑 48.14 11.58; DE Cologne|科隆 50.94 6.96
5 DE Frankfurt|法兰克福 50.11 8.68; FR Lyon|里昂 45.76 4.84; FR Marseille|马赛 43.30 5.37; FR Bordeaux|波尔多 44.84 -0.58
5 ES Valencia|瓦伦西亚 39.47 -0.38; ES Barcelona|巴塞罗那 41.39 2.17; PT Porto|波尔图 41.15 -8.61; PT Lisbon|里斯本 38.72 -9.14
5 IT Bologna|博洛尼亚 44.49 11.34; IT Milan|米兰 45.46 9.19; IT Rome|罗马 41.90 12.50; CH Basel|巴塞尔 47.56 7.59
5 AT Graz|格拉茨 47.07 15.44; AT Vienna|维也纳 48.21 16.37; CZ Brno|布尔诺 49.20 16.61; CZ Prague|布拉格 50.08 14.44
5 PL Gdańsk|格但斯克 54.35 18.65; PL Warsaw|华沙 52.23 21.01; NL Rotterdam|鹿特丹 51.92 4.48; NL Amsterdam|阿姆斯特丹 52.37 4.90
5 BE Antwerp|安特卫普 51.22 4.40; DK Aarhus|奥胡斯 56.16 10.20; DK Copenhagen|哥本哈根 55.68 12.57; NO Bergen|卑尔根 60.39 5.32
5 NO Oslo|奥斯陆 59.91 10.75; SE Gothenburg|哥德堡 57.71 11.97; SE Stockholm|斯德哥尔摩 59.33 18.07; FI Turku|图尔库 60.45 22.27
5 FI Helsinki|赫尔辛基 60.17 24.94; AX Mariehamn|玛丽港 60.10 19.93; GR Thessaloniki|塞萨洛尼基 40.64 22.94
5 GR Athens|雅典 37.98 23.73; TR Izmir|伊兹密尔 38.42 27.14; TR Istanbul|伊斯坦布尔 41.01 28.98; IL Haifa|海法 32.79 34.99
5 RO Bucharest|布加勒斯特 44.43 26.10; HU Budapest|布达佩斯 47.50 19.04; UA Odesa|敖德萨 46.48 30.73; MA Casablanca|卡萨布兰卡 33.57 -7.59
5 SA Jeddah|吉达 21.49 39.19; IN Mumbai|孟买 19.08 72.88; IN Chennai|金奈 13.08 80.27; TH Bangkok|曼谷 13.76 100.50
5 VN Da Nang|岘港 16.05 108.21; VN Ho Chi Minh City|胡志明市 10.82 106.63; ID Jakarta|雅加达 -6.21 106.85; PH Manila|马尼拉 14.60 120.98
5 CN Ningbo|宁波 29.87 121.54; CN Shanghai|上海 31.23 121.47; CN Guangzhou|广州 23.13 113.26; HK Hong Kong|香港 22.32 114.17
5 JP Kobe|神户 34.69 135.20; KR Busan|釜山 35.18 129.08; KR Seoul|首尔 37.57 126.98; AU Fremantle|弗里曼特尔 -32.06 115.75
5 AU Melbourne|墨尔本 -37.81 144.96; NZ Nelson|纳尔逊 -41.27 173.28; NZ Auckland|奥克兰 -36.85 174.76; CO Medellín|麦德林 6.24 -75.58
5 PE Arequipa|阿雷基帕 -16.41 -71.54; CL Valparaíso|瓦尔帕莱索 -33.05 -71.61; AR Rosario|罗萨里奥 -32.94 -60.65
5 BR Curitiba|库里蒂巴 -25.43 -49.27; BR Recife|累西腓 -8.05 -34.88; MX Guadalajara|瓜达拉哈拉 20.67 -103.35; GH Accra|阿克拉 5.60 -0.19
8 US Newark|纽瓦克 40.74 -74.17; US Yonkers|扬克斯 40.93 -73.90; US Stamford|斯坦福德 41.05 -73.54; US Trenton|特伦顿 40.22 -74.74
8 US Paterson|帕特森 40.92 -74.17; US New Brunswick|新不伦瑞克 40.49 -74.45; US Hempstead|亨普斯特德 40.71 -73.62
8 US Long Branch|朗布兰奇 40.30 -73.99; US Morristown|莫里斯敦 40.80 -74.48; US Bridgeport|布里奇波特 41.19 -73.20
9 US Jersey City|泽西城 40.72 -74.05; US Brooklyn|布鲁克林 40.65 -73.95; US Queens|皇后区 40.73 -73.79; US The Bronx|布朗克斯 40.85 -73.87
9 US Staten Island|史坦顿岛 40.58 -74.15; US Elizabeth|伊丽莎白 40.66 -74.21; US Hoboken|霍博肯 40.75 -74.03; US Plainfield|普莱恩菲尔德 40.63 -74.41
8 DE Lübeck|吕贝克 53.87 10.69; DE Bremen|不来梅 53.08 8.80; DE Lüneburg|吕讷堡 53.25 10.41; DE Kiel|基尔 54.32 10.14
8 DE Stade|施塔德 53.60 9.48; DE Neumünster|新明斯特 54.07 9.98; GB Bath|巴斯 51.38 -2.36; GB Cardiff|加的夫 51.48 -3.18
`

/**
 * One town of the table above. The map draws it, the address lookups find it, and made-up places
 * near it take its name and country.
 */
export interface Town {
  /** The zoom from which the town's name is shown. */
  from: number
  /**
   * The two-letter country code, by which the country's name is looked up in `countries`.
   */
  code: string
  english: string
  chinese: string
  /**
   * In degrees, negative south of the equator.
   */
  latitude: number
  /**
   * In degrees, negative west of Greenwich.
   */
  longitude: number
}

/**
 * The table is parsed once, when the module is loaded. `trim` removes the line breaks at both
 * ends, which would otherwise give empty lines that don't fit the pattern. Each line yields
 * several towns, and their order is kept.
 */
export const towns: Town[] = table
  .trim()
  .split('\n')
  .flatMap((line) => {
    // Only the first character is read, so the zoom has to be a single digit. `slice(2)` then
    // skips it and the space after it.
    const from = Number(line[0])
    return line
      .slice(2)
      .split('; ')
      .map((town) => {
        // "US New York|纽约 40.71 -74.01" gives US, New York, 纽约, 40.71 and -74.01. Names may
        // contain spaces, because the last two parts can't. An entry that doesn't fit the pattern
        // makes the destructuring throw while the module loads.
        const [, code, english, chinese, latitude, longitude] = /^(..) (.+)\|(.+) (\S+) (\S+)$/.exec(town)!
        // The pattern takes any text without spaces as a position, so a mistyped number doesn't
        // fail here but becomes NaN.
        return { from, code, english, chinese, latitude: Number(latitude), longitude: Number(longitude) }
      })
  })

/**
 * Returns the town with the smallest distance, however far away it is. The distance is an
 * approximation in degrees and serves only for comparing towns with each other.
 */
export function nearestTown(latitude: number, longitude: number): Town {
  // Degrees of longitude get shorter towards the poles: at latitude 60 the factor is 0.5, so 10
  // degrees across count as 5. Without it, towns to the east and west would seem too far away in
  // the north.
  const wide = Math.cos((latitude * Math.PI) / 180)
  const distance = (town: Town) => {
    const across = Math.abs(town.longitude - longitude)
    // The shorter way round the globe counts. Between longitudes 179 and -179 the difference is
    // 358, but the distance used is 360 - 358 = 2.
    return Math.hypot(town.latitude - latitude, Math.min(across, 360 - across) * wide)
  }
  // On a tie the town that comes first in the table wins. With coordinates that are NaN every
  // comparison is false, so the result is the table's first town, New York.
  return towns.reduce((one, other) => (distance(other) < distance(one) ? other : one))
}
