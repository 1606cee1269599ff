/**
 * Interest is booked once a second, or once a block: a trial right after that doesn't see the booking, which
 * takes nearly a third more gas.
 */
export const ACCRUAL_GAS = 60_000n
