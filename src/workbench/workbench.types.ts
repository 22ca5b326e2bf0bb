/** An entry of the schedule. */
export interface ScheduleItem {
  id?: number
  title: string
  /** "yyyy-MM-dd", both included. */
  startDate: string
  endDate: string
  /** 0 nobody is reminded, 1 the creator and participants, 2 the others. */
  isRemind: 0 | 1 | 2
  /** 0 open, 1 under way, 2 done, 3 failed. */
  state: 0 | 1 | 2 | 3
  /** Participants; without any it is the creator's alone. */
  subs: number[]
}
