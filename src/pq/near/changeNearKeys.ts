// The ways to change who may use a NEAR account. An account always keeps a key that works: the classic one goes only after
// the network lists the post-quantum one, and the transaction that removes it is signed with that very key.

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { readNearBalance } from '#chains/near/nearAccountReads.ts'
import {
  type NearKeyChoice,
  type NearKeyStatus,
  type NearPayer,
  type NearWalletKeys,
  nearAddressOf,
  nearKeyStatus,
} from '#chains/near/nearKeys.ts'
import { nearFeeFor } from '#chains/near/nearFeeFact.tsx'
import { waitForNearKey } from '#chains/near/nearKeyChange.ts'
import { sendNearActions } from '#chains/near/sendNearActions.ts'
import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { parseNearPublicKey } from '#core/chains/near/nearPublicKey.ts'
import type { NearAction } from '#core/chains/near/nearTransaction.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'

import { classicKeyOnIntents, INTENTS_KEY_CALL_GAS, setIntentsClassicKey } from './classicKeyOnIntents.ts'
import { nearKeysT as t } from './texts.ts'

/** 0.01 NEAR, for the storage of a key and its fees. */
export const NEAR_KEY_CHANGE_MIN = 10n ** 22n

/** More than a key with its signature takes. */
const KEY_CHANGE_GAS = TERA_GAS

export type NearKeyTask = 'safe' | 'back' | 'intents' | { readonly remove: string }

/** What a person confirms: the account's keys as they were read for the review. */
export interface NearKeyPlan {
  readonly task: NearKeyTask
  readonly status: NearKeyStatus
  /** The network's, at most. */
  readonly feeYocto: bigint
}

export interface KeyFlowResult {
  readonly is: 'done'
  readonly hash: string | undefined
  /** How many keys of others can still use everything; null where NEAR didn't say. Absent after a late look. */
  readonly otherFullAccess?: number | null
  /** Why the classic key may count on at NEAR Intents. */
  readonly intents?: { readonly is: 'unknown' } | { readonly is: 'failed'; readonly why: string } | undefined
}

interface NearKeyOptions {
  readonly onProgress?: OnProgress
  /** How long the network may take to list a change. */
  readonly listedWithinMs?: number | undefined
}

export async function planNearKeyChange(payer: NearPayer, task: NearKeyTask): Promise<NearKeyPlan> {
  const status = await nearKeyStatus(payer)
  if (status.mode === 'none') throw new UserError(t('noOwnKey'))
  if (typeof task === 'object') removableKey(status, task.remove)
  const { spendableYocto } = await readNearBalance(nearAddressOf(payer.account), payer.fetch)
  if (spendableYocto < NEAR_KEY_CHANGE_MIN) throw new UserError(t('lowFunds'))
  const atIntents = typeof task === 'object' ? 0n : INTENTS_KEY_CALL_GAS
  return { task, status, feeYocto: await nearFeeFor(KEY_CHANGE_GAS, atIntents) }
}

/** Never throws. After a broken-off change a fresh plan goes on where this one stopped. */
export async function changeNearKeys(
  payer: NearPayer,
  plan: NearKeyPlan,
  { onProgress, listedWithinMs }: NearKeyOptions = {},
): Promise<KeyFlowResult | Exclude<JobOutcome, { is: 'done' }>> {
  let intents: KeyFlowResult['intents']
  const outcome = await runJob(
    stepsOf(payer, plan, { listedWithinMs, tell: (problem) => (intents = problem) }),
    { intent: plan, onProgress },
  )
  if (outcome.is !== 'done') return outcome
  const otherFullAccess = await nearKeyStatus(payer).then(
    (status) => status.otherFullAccess,
    () => null,
  )
  return { is: 'done', hash: outcome.hash, otherFullAccess, intents }
}

interface Terms extends Pick<NearKeyOptions, 'listedWithinMs'> {
  tell: (problem: KeyFlowResult['intents']) => void
}

function stepsOf(payer: NearPayer, { task, status }: NearKeyPlan, terms: Terms): JobStep[] {
  const { mode, own } = status
  const change = (action: NearAction, key: NearKeyChoice) => (onProgress: OnProgress) =>
    sendNearActions({
      ...payer,
      receiverId: nearAddressOf(payer.account),
      actions: [action],
      key,
      onProgress,
    })
  const add = (publicKey: Uint8Array): NearAction => ({
    kind: 'addKey',
    publicKey,
    nonce: 0n,
    permission: 'fullAccess',
  })
  if (typeof task === 'object') {
    const publicKey = removableKey(status, task.remove)
    const signer = mode === 'quantum' ? 'quantum' : 'classic'
    return [{ label: t('step.remove'), send: change({ kind: 'deleteKey', publicKey }, signer) }]
  }
  if (task === 'intents')
    return [
      { label: t('step.intentsRemove'), send: (told) => setIntentsClassicKey(payer, false, 'quantum', told) },
    ]
  if (task === 'back')
    return [
      {
        label: t('step.addClassic'),
        send: async (told) => (mode === 'quantum' ? change(add(own.classic), 'quantum')(told) : undefined),
        leaves: t('leaves.both'),
        idempotent: true,
      },
      intentsStep(payer, own, { add: true, key: mode === 'classic' ? 'classic' : 'quantum', ...terms }),
    ]
  return [
    {
      label: t('step.addQuantum'),
      send: async (told) => (mode === 'classic' ? change(add(own.quantum), 'classic')(told) : undefined),
      leaves: t('leaves.both'),
      idempotent: true,
    },
    {
      label: t('step.removeClassic'),
      send: async (told) => {
        if (mode === 'quantum') return undefined
        if (!(await waitForNearKey(payer, own.quantumStr, true, terms.listedWithinMs)))
          throw new UserError(t('notListed'))
        return change({ kind: 'deleteKey', publicKey: own.classic }, 'quantum')(told)
      },
      leaves: t('leaves.quantum'),
      idempotent: true,
    },
    intentsStep(payer, own, { add: false, key: 'quantum', ...terms }),
  ]
}

/** Follows the account's own keys. It isn't worth failing for: the screen offers it again. */
function intentsStep(
  payer: NearPayer,
  { classicStr }: NearWalletKeys,
  { add, key, tell, listedWithinMs }: Terms & { add: boolean; key: NearKeyChoice },
): JobStep {
  return {
    label: t(add ? 'step.intentsAdd' : 'step.intentsRemove'),
    send: async (onProgress) => {
      // Whoever looks at the keys afterwards should find them changed.
      await waitForNearKey(payer, classicStr, add, listedWithinMs)
      const isThere = await classicKeyOnIntents(payer)
      if (isThere === null) tell({ is: 'unknown' })
      if (isThere === null || isThere === add) return undefined
      const outcome = await setIntentsClassicKey(payer, add, key, onProgress)
      if (outcome.is === 'done') return outcome
      tell({ is: 'failed', why: humanizeError(outcome.error) })
      return undefined
    },
  }
}

/** Only keys that somebody else has added: the wallet's own two change through their tasks. */
function removableKey({ rows }: NearKeyStatus, text: string): Uint8Array {
  const row = rows.find(({ publicKey }) => publicKey === text)
  const publicKey = parseNearPublicKey(text)
  if (row?.kind !== 'other' || !row.removable || !publicKey) throw new UserError(t('notRemovable'))
  return publicKey
}
