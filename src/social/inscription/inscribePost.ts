import { encodeFunctionData } from 'viem'
import { getBalance } from 'viem/actions'

import { noteActivity } from '#app/session/useWalletStore.ts'
import type { EvmOutcome, WithReceipt } from '#chains/evm/followCall.ts'
import { mayLand } from '#chains/evm/nextNonce.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { sendingT } from '#chains/texts.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { SOCIAL_MAX_FEE_PER_GAS } from '#core/social/limits.ts'
import type { Fees } from '#core/social/transactionFields.ts'
import { readPostHeader } from '#core/social/post/postBlob.ts'
import { KIND_POST } from '#core/social/records/kinds.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { type Done, type Failure, type OnProgress, report, unsent } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { payOnce } from '#lib/payOnce.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { UserError, isUserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { guardedFees } from '#social/personas/guardedFees.ts'
import { type Persona, isWalletPersona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { PersonaCall, SendOptions } from '#social/personas/sendAsPersona.ts'

import { type ChunkPlan, chunkPost, planChunks } from './chunks.ts'
import { ZERO_REF, inscriptionsLive, postIdOf } from './inscriptionContract.ts'
import { calldataGas, publishGas } from './inscriptionGas.ts'
import {
  INSCRIBED,
  PART_STORED,
  inscribeCalldata,
  putCalldata,
  sendInscriptionTx,
} from './sendInscriptionTx.ts'
import { t } from './texts.ts'
import { agreedParts, forgetUnfinished, keepUnfinished, readStored, uploadLock } from './unfinishedPosts.ts'
import { untilSeen } from './untilSeen.ts'

export interface InscribeProgress {
  readonly stage: 'preparing' | 'chunk' | 'sealing' | 'done'
  /** Chunks on chain. */
  readonly done: number
  readonly total: number
}

/** `once` holds for a post that is a single transaction. */
export interface InscribeOptions extends SendOptions, Pick<PersonaCall, 'once'> {
  /** `KIND_POST` by default. */
  readonly kind?: number
  /** What it hangs off; by default nothing. */
  readonly ref?: Hex
  /** Kept with a post whose upload is cut off: it was to have a copy elsewhere. */
  readonly copies?: boolean
  readonly onStage?: (progress: InscribeProgress) => void
  /** Pauses between two chunks: the same blob goes on later. */
  readonly signal?: AbortSignal
}

export interface InscribeResult {
  readonly id: Hex
  readonly root: Hex
  /** The hashes of this run's transactions, in the order sent. */
  readonly txs: readonly Hex[]
  readonly chunks: number
  readonly size: number
}

/** "partial" when some chunks are on chain: `resume` and a new call with the same blob both go on from there. */
export type InscribeOutcome = Done<InscribeResult> | Failure<Done<InscribeResult>>

/** Never throws. An exact repetition ends as "unsent" with the code "already-inscribed". */
export function inscribePost(
  persona: Persona,
  blob: Uint8Array,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  return payOnce(options.intent, async () => {
    try {
      const outcome = await inscribe(persona, blob, options)
      if (outcome.is === 'done') await untilSeen(outcome.id)
      return outcome
    } catch (error) {
      return unsent(error)
    }
  })
}

/** What is being inscribed, by whom, and what the chain has of it. */
interface Upload {
  readonly persona: Persona
  readonly from: Hex
  readonly plan: ChunkPlan
  readonly kind: number
  readonly ref: Hex
  /** For each chunk. */
  readonly stored: readonly boolean[]
  readonly options: InscribeOptions
}

/** Throws only while nothing has been sent. */
async function inscribe(
  persona: Persona,
  blob: Uint8Array,
  options: InscribeOptions,
): Promise<InscribeOutcome> {
  const { kind = KIND_POST, ref = ZERO_REF } = options
  if (!(await inscriptionsLive())) throw new UserError(t('notLive'))
  const plan = planChunks(chunkPost(blob))
  const total = plan.chunks.length
  tell(options, { stage: 'preparing', done: 0, total })

  const from = await personaAddress(persona)
  const id = postIdOf(from, plan.root)
  // A second tab that goes on with the same post would pay for the same parts.
  return withLock(uploadLock(id), async () => {
    await untilSettled(from, ownPart(plan))
    const { isPublished } = await readStored(from, plan.root, total)
    if (isPublished) {
      await forgetUnfinished(id)
      throw new UserError(t('alreadyInscribed'), { code: INSCRIBED })
    }
    const stored = total > 1 ? await agreedParts(from, plan.root, total) : [false]
    const upload: Upload = { persona, from, plan, kind, ref, stored, options }
    // Its words alone are kept by whoever wrote them.
    if (total === 1 && !hasFiles(blob)) return endingOf(await inOneCall(upload), upload, blob)

    const { accountId, persona: number } = persona
    const place = { id, accountId, persona: number, author: from, kind, ref, copies: options.copies === true }
    const wasKept = await keepUnfinished(place, plan, blob)
    const outcome = await send(upload)
    // A node that is behind may not know of parts from an earlier try.
    const isPaidFor = outcome.is !== 'unsent' || stored.some(Boolean) || wasKept
    // After a lock nobody else has it.
    const isWanted = isPaidFor || options.signal?.aborted
    if (outcome.is === 'done' || !isWanted) await forgetUnfinished(id)
    return endingOf(outcome, upload, blob)
  })
}

const hasFiles = (blob: Uint8Array) => attempt(() => readPostHeader(blob).manifest.media.length > 0)

function send(upload: Upload): Promise<JobOutcome<WithReceipt>> {
  if (upload.plan.chunks.length === 1) return inOneCall(upload)
  return isWalletPersona(upload.persona.persona) ? fromWallet(upload).catch(unsent) : inChunks(upload)
}

const SETTLES_IN_MS = 60_000

/** What a dead page has sent may not be in a block yet, and would be paid for twice. `part` tells it from all else. */
export async function untilSettled(from: Hex, part: Hex): Promise<void> {
  const check = async () => !(await mayStillLand(from, part)) || undefined
  if (!(await pollUntil(check, { everyMs: 1000, timeoutMs: SETTLES_IN_MS })))
    throw new UserError(sendingT('onceOpen'), { code: 'earlier-open' })
}

async function inOneCall({
  persona,
  from,
  plan,
  kind,
  ref,
  options,
}: Upload): Promise<JobOutcome<WithReceipt>> {
  tell(options, { stage: 'chunk', done: 0, total: 1 })
  const calldata = inscribeCalldata(kind, ref, plan.chunks[0] as Uint8Array)
  const gas = calldataGas(calldata)
  const send: JobStep<WithReceipt>['send'] = (onProgress) =>
    sendInscriptionTx(persona, { calldata, gas, once: options.once, onProgress })
  const outcome = await runJob([{ label: t('publish'), send }], { onProgress: withoutSteps(options) })
  // Not within the job, which would remember what a node that is behind said.
  return orGone(outcome, from, ownPart(plan))
}

const mayStillLand = (from: Hex, part: Hex) =>
  mayLand(monadChain(), from, (signed) => signed.includes(part.slice(2)))

/** Nobody else offers it again after an outage. Once it can't land any more, the same post may be tried anew. */
function orGone<Ended extends JobOutcome<WithReceipt> | EvmOutcome>(
  outcome: Ended,
  from: Hex,
  part: Hex,
): Ended {
  if (outcome.is !== 'unsure') return outcome
  const checkStatus = async () => {
    const isOpen = await mayStillLand(from, part)
    return (await outcome.checkStatus()) ?? (isOpen ? undefined : unsent(paused()))
  }
  return { ...outcome, checkStatus }
}

/** A post of a single call doesn't name its root there. */
const ownPart = ({ root, chunks }: ChunkPlan): Hex =>
  chunks.length > 1 ? root : bytesTo0x(chunks[0] as Uint8Array)

/** Each missing chunk in a transaction of its own, then the publication. */
function inChunks({ persona, from, plan, kind, ref, stored, options }: Upload, viaUpload = false) {
  const { root, chunks, digests } = plan
  const total = chunks.length
  let done = stored.filter(Boolean).length
  const currentFees = feesLikeTheFirst()
  tell(options, { stage: 'chunk', done, total })

  const puts = chunks.flatMap((chunk, index): JobStep<WithReceipt>[] => {
    if (stored[index]) return []
    return [
      {
        label: t('part', { n: index + 1, total }),
        leaves: t('kept'),
        idempotent: true,
        send: async (told) => {
          if (options.signal?.aborted) throw paused()
          const calldata = putCalldata(root, index, digests[index] as Hex, chunk)
          const gas = calldataGas(calldata)
          const fees = await currentFees()
          const write = () => sendInscriptionTx(persona, { calldata, gas, fees, viaUpload, onProgress: told })
          let outcome = await write()
          // Another device may have used the transaction's number. Then this one never lands, and costs nothing.
          if (outcome.is === 'unsure' && !(await mayStillLand(from, root))) {
            if ((await agreedParts(from, root, total))[index]) return undefined
            // The person's approval of the upload covers each part once.
            if (viaUpload) throw paused()
            outcome = await write()
          }
          // The node that was asked what is missing lagged behind.
          if (outcome.is === 'unsent' && isUserError(outcome.error, PART_STORED)) return undefined
          if (outcome.is === 'done') tell(options, { stage: 'chunk', done: ++done, total })
          return orGone(outcome, from, root)
        },
      },
    ]
  })
  const publish: JobStep<WithReceipt> = {
    label: t('publish'),
    send: async (told) => {
      tell(options, { stage: 'sealing', done: total, total })
      const args = [root, total, kind, ref] as const
      const data = encodeFunctionData({ abi: INSCRIPTION_ABI, functionName: 'publish', args })
      const outcome = await sendInscriptionTx(persona, {
        calldata: hexToBytes(data),
        gas: publishGas(total),
        viaUpload,
        onProgress: told,
      })
      return orGone(outcome, from, root)
    },
  }
  return runJob([...puts, publish], { onProgress: withoutSteps(options) })
}

const paused = () => new UserError(t('paused'), { code: 'paused' })

/** An upload takes minutes, and the person agreed to a price. */
function feesLikeTheFirst(): () => Promise<Fees> {
  let first: bigint | undefined
  return async () => {
    const fees = await guardedFees()
    first ??= fees.maxFeePerGas
    if (fees.maxFeePerGas > 2n * first) throw new UserError(t('feeRose'))
    return fees
  }
}

/** A long video has hundreds of parts: the one that runs says enough. */
function withoutSteps({ onProgress }: InscribeOptions): OnProgress {
  return ({ job, ...progress }) => {
    const doing = job?.find(({ state }) => state === 'running')?.label
    report(onProgress, { ...progress, ...(doing !== undefined && { doing }) })
  }
}

/** The wallet stays open while an upload goes on. A listener that throws must not stop it. */
function tell({ onStage }: InscribeOptions, progress: InscribeProgress): void {
  noteActivity()
  attempt(() => onStage?.(progress))
}

let uploading = false

/** Whether a post of several chunks is on its way from a wallet's own address. */
export const walletUploadBusy = (): boolean => uploading

/** The person approves the whole upload once; the key ring then signs its parts and nothing else. */
async function fromWallet(upload: Upload): Promise<JobOutcome<WithReceipt>> {
  if (uploading) throw new UserError(t('uploadBusy'))
  uploading = true
  const { persona, plan, kind, ref } = upload
  const { keyring, accountId } = persona
  try {
    const budget = await budgetOf(upload)
    await keyring.signSocialWalletUpload(accountId, {
      root: plan.root,
      digests: plan.digests,
      kind,
      ref,
      ...budget,
    })
    return await inChunks(upload, true)
  } finally {
    await withTimeout(keyring.endSocialWalletUpload(plan.root), 5000)
    uploading = false
  }
}

async function budgetOf({ from, plan, stored }: Upload): Promise<{ maxSpend: bigint; maxFeePerGas: bigint }> {
  const { root, chunks, digests } = plan
  const [{ maxFeePerGas }, balance] = await Promise.all([
    guardedFees(),
    getBalance(monadClient(), { address: from }),
  ])
  const gas = chunks.reduce(
    (sum, chunk, index) =>
      stored[index] ? sum : sum + calldataGas(putCalldata(root, index, digests[index] as Hex, chunk)),
    publishGas(chunks.length) + 50_000n,
  )
  if (balance < gas * maxFeePerGas) throw new UserError(t('walletTooPoor'))
  const twice = 2n * maxFeePerGas
  return {
    maxSpend: (gas * maxFeePerGas * 3n) / 2n,
    maxFeePerGas: twice < SOCIAL_MAX_FEE_PER_GAS ? twice : SOCIAL_MAX_FEE_PER_GAS,
  }
}

/** The job's ending as the post's. Going on always starts from what the chain has by then. */
function endingOf(outcome: JobOutcome<WithReceipt>, upload: Upload, blob: Uint8Array): InscribeOutcome {
  const { persona, from, plan, options } = upload
  switch (outcome.is) {
    case 'done': {
      const { root, size, chunks } = plan
      tell(options, { stage: 'done', done: chunks.length, total: chunks.length })
      const txs = outcome.steps.flatMap((step) => (step ? [step.hash as Hex] : []))
      const hash = txs.at(-1) as Hex
      return { is: 'done', hash, id: postIdOf(from, root), root, txs, chunks: chunks.length, size }
    }
    case 'partial': {
      let resumed: Promise<InscribeOutcome> | undefined
      const { intent: _, signal, ...others } = options
      const again = { ...others, ...(signal && !signal.aborted && { signal }) }
      return {
        ...outcome,
        resume: (onProgress) =>
          (resumed ??= inscribePost(persona, blob, { ...again, onProgress: onProgress ?? again.onProgress })),
      }
    }
    case 'unsure':
      return {
        ...outcome,
        checkStatus: async () => {
          const later = await outcome.checkStatus()
          if (later?.is === 'done') await forgetUnfinished(postIdOf(from, plan.root))
          return later && endingOf(later, upload, blob)
        },
      }
    default:
      return outcome
  }
}
