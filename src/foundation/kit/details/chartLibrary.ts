/*
 * Sets up the ECharts core with the chart types, components, SVG renderer, languages and style
 * used here, and offers `init` to create a chart with them. The registrations run once, when the
 * module is first imported, so they are in place before `init` can be called.
 */
import { BarChart, FunnelChart, LineChart, PictorialBarChart, PieChart, ScatterChart } from 'echarts/charts'
import {
  DataZoomComponent,
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  TitleComponent,
  ToolboxComponent,
  TooltipComponent,
} from 'echarts/components'
import * as echarts from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import en from 'echarts/lib/i18n/langEN.js'
import zh from 'echarts/lib/i18n/langZH.js'
import { SVGRenderer } from 'echarts/renderers'

// The core brings no charts or components of its own: a new series type or option block needs its
// import and an entry here, or it isn't drawn.
echarts.use([
  BarChart,
  DataZoomComponent,
  FunnelChart,
  GridComponent,
  LabelLayout,
  LegendComponent,
  LineChart,
  MarkLineComponent,
  PictorialBarChart,
  PieChart,
  SVGRenderer,
  ScatterChart,
  TitleComponent,
  ToolboxComponent,
  TooltipComponent,
])
// `init` passes these names as its `locale`, so they have to match its type.
echarts.registerLocale('EN', en)
echarts.registerLocale('ZH', zh)

const ink = '#1d2738'
const small = { color: '#5b6779', fontSize: 12 }
/**
 * Shared by both kinds of axis; `valueAxis` below replaces `axisLine` as a whole to hide the line.
 */
const axis = {
  axisTick: { show: false },
  axisLabel: small,
  nameTextStyle: small,
  axisLine: { lineStyle: { color: '#e3e8ef' } },
  splitLine: { lineStyle: { color: '#eef1f6' } },
}

/** The common style of all charts. */
echarts.registerTheme('calm', {
  color: ['#006ebe', '#4fa9e6', '#a9d8ff', '#7d93ad', '#c9d3e0', '#14213a', '#2f8f83', '#9bcfc7'],
  title: { textStyle: { color: ink, fontSize: 14, fontWeight: 600 }, subtextStyle: small },
  legend: { bottom: 0, icon: 'roundRect', itemWidth: 10, itemHeight: 10, textStyle: small },
  tooltip: {
    confine: true,
    textStyle: { color: ink, fontSize: 13 },
    axisPointer: { label: { backgroundColor: '#5b6779' } },
  },
  grid: { left: 8, right: 16, top: 12, bottom: 36, outerBoundsMode: 'same' },
  categoryAxis: axis,
  valueAxis: { ...axis, axisLine: { show: false } },
  bar: { barMaxWidth: 36, itemStyle: { borderRadius: 2 } },
  line: { symbolSize: 6 },
  pie: { itemStyle: { borderColor: '#fff', borderWidth: 2 }, label: { color: ink } },
  dataZoom: { borderColor: '#e3e8ef', textStyle: small },
})

export const init = (place: HTMLElement, locale: 'ZH' | 'EN') =>
  echarts.init(place, 'calm', { renderer: 'svg', locale })
