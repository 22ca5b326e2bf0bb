import { Check, Close, EditPen } from '@element-plus/icons-vue'

/** The states of an entry by their number; 0 means none. */
export const scheduleStates = [
  { name: '不限' },
  { name: '进行中', icon: EditPen },
  { name: '完成', icon: Check },
  { name: '失败', icon: Close },
]
