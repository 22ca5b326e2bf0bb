import { Check, Close, EditPen } from '@element-plus/icons-vue'

/** By number; the first one says nothing about an entry. */
export const scheduleStates = [
  { name: '不限' },
  { name: '进行中', icon: EditPen },
  { name: '完成', icon: Check },
  { name: '失败', icon: Close },
]
