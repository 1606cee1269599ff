import type { Service } from '#world/service.ts'

/** The relay that can pay for others on Monad says that it doesn't now, so everybody pays for themselves. */
export const sponsor: Service = ({ path }) =>
  path === '/health'
    ? Response.json({ ok: false, spentTodayWei: '0', dailyCapWei: '0', balanceWei: '0', canSponsor: false })
    : undefined
