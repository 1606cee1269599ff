/** In seconds, by the clock that `told` gives where that is ahead: a device that lags must not sign a deadline that has passed. */
export async function networkNow(told: Promise<number>): Promise<number> {
  const network = await told.catch(() => 0)
  const device = Math.floor(Date.now() / 1000)
  return network > device ? network : device
}
