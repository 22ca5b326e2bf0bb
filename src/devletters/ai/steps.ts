import type { GenerateTask, GenerationStep } from '../devletters.types'

/** Chinese source texts. */
const names: Record<GenerationStep, string> = {
  start: '开始',
  generateVariable: '正在生成变量',
  generateTheme: '正在生成主题',
  saveVariable: '结束',
  manualStop: '手动结束',
}
/** The name of a task's step, or '' for an unknown one. */
export const stepName = (task: GenerateTask) => names[task.currentTaskStep] ?? ''

/** The props of a task's progress bar, in percent. */
export function progressOf({ currentTaskStep, finishedCount, taskStepsCount }: GenerateTask) {
  const share = (count: number) => Math.floor((count / (taskStepsCount || 1)) * 100)
  switch (currentTaskStep) {
    case 'start':
      return { percentage: 0 }
    case 'generateVariable':
      return { percentage: share(finishedCount) }
    case 'generateTheme':
      return { percentage: share(finishedCount - 1) }
    case 'saveVariable':
      return { percentage: 100, status: 'success' as const }
    case 'manualStop':
      return { percentage: 100, status: 'warning' as const }
  }
}
