/** An entry of the schedule. */
export interface ScheduleItem {
  id?: number
  title: string
  /** "yyyy-MM-dd", both included. */
  startDate: string
  endDate: string
  /** Who gets a reminder: 0 nobody, 1 the creator and the participants, 2 only the participants. */
  isRemind: 0 | 1 | 2
  /** 0 open, 1 under way, 2 done, 3 failed. */
  state: 0 | 1 | 2 | 3
  /** The participants besides the creator. */
  subs: number[]
}
