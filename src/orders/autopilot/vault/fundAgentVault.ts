import { monad } from '#chains/evm/monad.ts'
import { readHeld } from '#chains/evm/monadKeeps.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { tooMuch } from '#chains/tooMuch.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { type AgentOwner, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { VAULT_TOKENS, type VaultToken } from '#orders/autopilot/session/autopilotFeatures.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'

import { sendFromMain } from './vaultSending.ts'
import { changeAgent, type Ended, settleVaultReceipt, whenLanded } from './whenLanded.ts'

/** `amount` is plain decimal text. */
export async function fundAgentVault(
  owner: AgentOwner,
  asset: 'native' | VaultToken,
  amount: string,
): Promise<Ended<string>> {
  const isMon = asset === 'native'
  const raw = parseAmount(amount, isMon ? 18 : asset.decimals)
  if (typeof raw !== 'bigint' || raw <= 0n)
    throw new UserError(t(raw === 'tooFine' ? 'tooFine' : 'enterAmount'))
  const held = await readHeld(monad(), owner.account.evmAddress as Hex, isMon ? asset : asset.address)
  const refusal = tooMuch(held, raw, t('mainHoldsLess'))
  if (refusal) throw new UserError(refusal)
  const vault = await vaultAddressOf(owner)
  const call = isMon ? { to: vault, value: raw } : tokenTransfer(asset.address, vault, raw)
  const [symbol = ''] = isMon ? ['MON'] : ([...VAULT_TOKENS].find(([, token]) => token === asset) ?? [])
  const coin = { address: isMon ? asset : asset.address, symbol }
  return whenLanded(
    await sendFromMain(owner, call, vault, { coin, amount: Number(amount) }),
    async ({ hash = '' }) => {
      await changeAgent(() => ({ vaultEnabled: true })).catch(console.error)
      return settleVaultReceipt(hash, `Funded the vault with ${amount} ${isMon ? 'MON' : 'tokens'}`)
    },
  )
}
