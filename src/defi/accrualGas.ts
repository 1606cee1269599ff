/**
 * Beyond the estimate's margin. Interest is booked once a second, or once a block: a trial right after somebody else's
 * transaction doesn't see that, and the booking takes nearly a third more gas.
 */
export const ACCRUAL_GAS = 60_000n
