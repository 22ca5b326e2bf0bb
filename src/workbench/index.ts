/** What other areas use of the workbench. */

/** The form for a new schedule item, once it is built. */
export interface ScheduleFormProps {
  /** What the item starts with, such as a customer's name. */
  title?: string
}
export interface ScheduleFormEvents {
  saved: []
}
