/** What happens to payment requests while lists show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    delPayapply: { id: number }
    /** A decision was made; `id` is that of the approval, not of the request. */
    updatePayapplyApproveState: { id: number; state: 2 | 3 | 4 }
  }
}

export {}
