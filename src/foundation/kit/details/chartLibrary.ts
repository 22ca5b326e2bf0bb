import { BarChart, FunnelChart, LineChart, PieChart, ScatterChart } from 'echarts/charts'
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

echarts.use([
  BarChart,
  DataZoomComponent,
  FunnelChart,
  GridComponent,
  LabelLayout,
  LegendComponent,
  LineChart,
  MarkLineComponent,
  PieChart,
  SVGRenderer,
  ScatterChart,
  TitleComponent,
  ToolboxComponent,
  TooltipComponent,
])
echarts.registerLocale('EN', en)
echarts.registerLocale('ZH', zh)

export const { init } = echarts
