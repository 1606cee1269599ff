import { sendingT as t } from '#chains/texts.ts'
import { shortAddress } from '#lib/format/address.ts'
import { UserError } from '#lib/UserError.ts'
import { refreshTokenDecimals } from '#portfolio/balances/refreshTokenDecimals.ts'
import type { RouteRequest } from '#swap/core/route.ts'

/** Home has a held coin's decimals from a single node. With two too many, a hundred coins would leave for one. */
export async function assertPaidUnits(request: RouteRequest): Promise<void> {
  const { fromChainId: chainId, fromToken: address, fromDecimals: decimals } = request
  const symbol = request.fromSymbol ?? shortAddress(address)
  const told = await refreshTokenDecimals({ chainId, address, symbol, decimals })
  if (told?.decimals !== decimals) throw new UserError(t(told ? 'otherUnits' : 'unitsUnread', { symbol }))
}
