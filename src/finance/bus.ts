/** Tell open lists that a payment request was deleted or decided on. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    delPayapply: { id: number }
    /** A decision was made; `id` is that of the approval, not of the request. */
    updatePayapplyApproveState: { id: number; state: 2 | 3 | 4 }
  }
}

export {}
