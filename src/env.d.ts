/**
 * Types the default exports of modules without declarations; `never` lets ECharts texts fit any
 * parameter.
 */
declare module 'virtual:english' {
  const table: Record<string, string>
  export default table
}

declare module 'echarts/lib/i18n/*' {
  const texts: never
  export default texts
}
