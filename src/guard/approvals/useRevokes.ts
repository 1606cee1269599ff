/*
 * Withdraws allowances by setting them to zero, and tracks each one from signing to its end.
 * `revoke` sends them in turn; a settled outcome goes to `finish`, an uncertain one to `follow`,
 * which polls until it settles and then calls `finish` too. Two records run side by side: `states`
 * drives the display, while `taken` blocks a second sending. On success the allowance is removed
 * from the cached scan that the panel shows.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { getAddress } from 'viem'

import { troubleOf } from '#app/ui/flow/endingOf.ts'
import type { Trouble } from '#app/ui/flow/flow.ts'
import { animateCollapse } from '#app/ui/motion/animateCollapse.ts'
import { toast } from '#app/ui/toast.ts'
import { approveCall } from '#chains/evm/allowance.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type Outcome, type Settled, unsent } from '#lib/outcome.ts'
import { poll } from '#lib/poll.ts'

import { type TokenAllowance, allowanceKey } from './core/assessAllowances.ts'
import { type AllowanceScan, evmNetworks } from './scanAllowances.ts'
import { t } from './texts.ts'

export type RevokeState = 'revoking' | 'unsure'

const LOOK_AGAIN_MS = 4000

/**
 * The first element alone matches the scans of all accounts, which the invalidation in `finish`
 * uses.
 */
export const approvalsKey = ({ evmAddress }: WalletAccount) => ['approvals', evmAddress]

/** Withdraws allowances. One whose transaction may still land is followed, and can't be sent again meanwhile. */
export function useRevokes(account: WalletAccount) {
  const client = useQueryClient()
  const [states, setStates] = useState<Readonly<Record<string, RevokeState | undefined>>>({})
  const [trouble, setTrouble] = useState<Trouble>()
  // A ref and not state, because a running loop would only see the state of the render it started
  // in.
  const taken = useRef(new Set<string>())
  const stops = useRef<(() => void)[]>([])
  // Ends the polling when the component unmounts.
  useEffect(() => () => stops.current.forEach((stop) => stop()), [])

  const mark = (key: string, state: RevokeState | undefined) => setStates((all) => ({ ...all, [key]: state }))

  async function finish(key: string, outcome: Settled) {
    if (outcome.is === 'done') {
      // The row must collapse before the cache changes, since that change removes its element.
      await animateCollapse(document.getElementById(key))
      toast(t('approvals.revoked'), 'positive')
      // Removing it here at once lets a batch still running see that it is gone; the refetch below
      // then confirms it from the networks.
      client.setQueryData<AllowanceScan>(
        approvalsKey(account),
        (scan) => scan && { ...scan, allowances: scan.allowances.filter((one) => allowanceKey(one) !== key) },
      )
      void client.invalidateQueries({ queryKey: ['approvals'] })
    } else {
      setTrouble(troubleOf(outcome.error))
      toast(t('approvals.revokeFailed'), 'alert')
    }
    // Freed after failure as well as success, so a failed revocation can be tried again.
    taken.current.delete(key)
    mark(key, undefined)
  }

  function follow(key: string, checkStatus: () => Promise<Settled | undefined>) {
    mark(key, 'unsure')
    const look = async () => {
      const later = await checkStatus()
      // Undefined means still undecided: the key stays taken and polling goes on.
      if (!later) return
      // Stops first, or another look could start during the animation and finish the same
      // revocation twice.
      stop()
      await finish(key, later)
    }
    const stop = poll(look, { everyMs: LOOK_AGAIN_MS })
    stops.current.push(stop)
  }

  /** One after another. After one that may still land, nothing more is signed. */
  async function revoke(allowances: readonly TokenAllowance[]) {
    setTrouble(undefined)
    for (const allowance of allowances) {
      const key = allowanceKey(allowance)
      // The person may have revoked it by hand while the earlier ones ran.
      const standing = client.getQueryData<AllowanceScan>(approvalsKey(account))?.allowances
      // Skips what is already in progress or no longer in the scan.
      if (taken.current.has(key) || !standing?.some((one) => allowanceKey(one) === key)) continue
      taken.current.add(key)
      mark(key, 'revoking')
      const outcome = await sendRevoke(account, allowance)
      // Ends the whole batch: if the second of three is unsure, the third is neither marked nor
      // signed.
      if (outcome.is === 'unsure') return follow(key, outcome.checkStatus)
      await finish(key, outcome)
    }
  }

  return { states, trouble, revoke }
}

async function sendRevoke(
  account: WalletAccount,
  { chainId, token, spender }: TokenAllowance,
): Promise<Outcome> {
  const chain = evmNetworks().find(({ id }) => id === chainId)
  // Returned as an outcome, because a throw would leave the key taken and the row marked as
  // revoking.
  if (!chain) return unsent(new Error(`No network ${chainId}`))
  return sendCall({ chain, account, keyring, call: approveCall(getAddress(token), spender, 0n) })
}
