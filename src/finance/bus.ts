/** What happens to payment requests while lists show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    delPayapply: { id: number }
    /** An approval, by its own id, has been decided on. */
    updatePayapplyApproveState: { id: number; state: 2 | 3 | 4 }
  }
}

export {}
