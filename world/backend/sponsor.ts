import type { EvmChain } from '#world/evm/chain.ts'
import { PASSKEY_BACKUP } from '#world/evm/places.ts'
import type { Service } from '#world/service.ts'

/** It has nothing left for payments, so everybody pays for themselves, but pays for the first backup of a passkey. */
export const sponsor =
  (monad: EvmChain): Service =>
  async ({ path, body }) => {
    if (path === '/health')
      return Response.json({
        ok: false,
        spentTodayWei: '0',
        dailyCapWei: '0',
        balanceWei: '0',
        canSponsor: false,
      })
    if (path !== '/backup') return undefined
    const { owner, blob, deadline, signature } = JSON.parse(body) as Record<string, string>
    try {
      const put = [owner, blob, 0n, BigInt(deadline ?? 0), signature]
      const txHash = await (await monad.engine()).write('PasskeyBackup', PASSKEY_BACKUP, 'put', put)
      return Response.json({ sponsored: true, status: 'success', txHash })
    } catch (error) {
      return Response.json({ sponsored: false, error: (error as Error).message }, { status: 422 })
    }
  }
