import { hexToBytes } from '#lib/encoding/hex.ts'
import { pollUntil } from '#lib/poll.ts'
import type { BucketClient, BucketReader, PostItem, Posted } from '#passwords/core/BucketClient.ts'
import { MAX_POST_ITEMS } from '#passwords/core/constants.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { lockedBeforeSaved } from '#passwords/core/vault/VaultState.ts'
import type { Device } from '#passwords/session/Device.ts'
import { DearPostError, RecoveryPendingError } from '#passwords/session/errors.ts'
import { isRecoveryLive } from '#passwords/session/profile.ts'
import { saidOf } from '#passwords/session/said.ts'

import { PATIENCE, confirmPosts, findPost, hasForGood } from './confirmPost.ts'
import { agreedOnBuckets, createBucketClient, unconfirmed } from './createBucketClient.ts'
import { createRelayClient } from './createRelayClient.ts'
import { gatherPosts } from './gatherPosts.ts'

/** Three times the 0.02 MON that the question speaks of, in wei. */
const MAX_USUAL_FEE = 60_000_000_000_000_000n

/** Pending slots go first: through the relay, or from the vault's own address if the person agrees. A quiet post never asks. */
export class Posting {
  readonly #device: Device
  readonly #keys: VaultKeys
  readonly #read: BucketClient
  readonly #relayed = gatherPosts(async (saves) => {
    this.#assertOpen()
    await this.#relay().post(saves.flat())
    return confirmPosts(this.#read, saves)
  })
  #closed = false
  #selfPayOk = false
  #selfPayWaiters: ((maxFee: bigint | undefined) => void)[] = []
  #flushing: { readonly done: Promise<void>; readonly quiet: boolean } | undefined

  constructor(device: Device, keys: VaultKeys) {
    this.#device = device
    this.#keys = keys
    this.#read = device.readChain()
  }

  /** The vault's client: no vault data goes to the chain before the vault can be recovered. */
  guarded(quiet: boolean): BucketClient {
    const post = async (items: readonly PostItem[]) => {
      this.#assertOpen()
      // A quiet post doesn't wait for a question that is on the screen.
      if (!quiet || !this.#flushing || this.#flushing.quiet) await this.flushPending(quiet)
      this.#assertOpen()
      const { profile } = this.#device
      if (!isRecoveryLive(profile)) throw new RecoveryPendingError(profile?.pendingError ?? null)
      return this.#post(items, quiet)
    }
    return { ...this.#read, post }
  }

  /** Never fails: what couldn't be posted stays in the profile, with the reason. */
  async flushPending(quiet = false): Promise<void> {
    while (this.#flushing) {
      const running = this.#flushing
      await running.done
      if (quiet || !running.quiet) return
    }
    const done = this.#flush(quiet).finally(() => (this.#flushing = undefined))
    this.#flushing = { done, quiet }
    await done
  }

  /** A yes holds until the lock, for saves that cost about what the question said. A dearer one is asked about by itself. */
  answerSelfPay(pay: boolean): void {
    const waiters = this.#selfPayWaiters.splice(0)
    if (waiters.length === 0) return
    const dear = this.#device.state.selfPay?.fee
    if (!dear) this.#selfPayOk = pay
    const maxFee = dear ? (dear * 6n) / 5n : MAX_USUAL_FEE
    for (const answer of waiters) answer(pay ? maxFee : undefined)
    this.#device.set({ selfPay: null })
  }

  close(): void {
    this.#closed = true
    this.answerSelfPay(false)
  }

  async #flush(quiet: boolean): Promise<void> {
    const { profile } = this.#device
    if (!profile?.pending.length || this.#closed) return
    try {
      while (profile.pending.length > 0 && !this.#closed) {
        const batch = profile.pending
          .toSorted((a, b) => Number(b.kind === 'recovery') - Number(a.kind === 'recovery'))
          .slice(0, MAX_POST_ITEMS)
        await this.#postForGood(
          batch.map(({ bucket, payload }) => ({ bucket, payload: hexToBytes(payload) })),
          quiet,
        )
        profile.pending = profile.pending.filter((slot) => !batch.includes(slot))
      }
      if (profile.pending.length === 0) profile.pendingError = null
    } catch (error) {
      profile.pendingError = saidOf(error)
    }
    // After a recovery or a removal, the device has another profile.
    if (this.#device.profile === profile)
      await this.#device.saveProfile().catch(() => this.#device.publishProfile())
  }

  /** The device's copy goes afterwards, and with it perhaps the only way to recover the vault: one node's word isn't enough. */
  async #postForGood(items: readonly PostItem[], quiet: boolean): Promise<void> {
    const { platform, options } = this.#device
    const look = (node: BucketReader) => hasForGood(node, items)
    const isThere = async () => {
      const answer = options.chain ? look(options.chain) : agreedOnBuckets(platform.rpcUrl, look)
      return (await answer) || undefined
    }
    const isKept = () => pollUntil(isThere, PATIENCE)
    // An earlier try may have been cut off after it had landed.
    if ((await findPost(this.#read, items).catch(() => undefined)) && (await isKept())) return
    this.#assertOpen()
    await this.#post(items, quiet)
    if (!(await isKept())) throw unconfirmed()
  }

  async #post(items: readonly PostItem[], quiet: boolean): Promise<Posted> {
    if (!this.#device.usesRelay()) return this.#payer().post(items)
    try {
      return await this.#relayed(items)
    } catch (failure) {
      // Only the answer may have been lost, and then there is nothing to pay for.
      const landed = await findPost(this.#read, items).catch(() => undefined)
      if (landed) return landed
      if (quiet) throw failure
      return this.#selfPaid(items, failure)
    }
  }

  async #selfPaid(items: readonly PostItem[], failure: unknown): Promise<Posted> {
    let fee: bigint | null = null
    for (;;) {
      const maxFee = await this.#askSelfPay(failure, fee)
      if (maxFee === undefined) throw failure
      this.#assertOpen()
      try {
        return await this.#payer(maxFee).post(items)
      } catch (error) {
        if (!(error instanceof DearPostError)) throw error
        fee = error.fee
      }
    }
  }

  #relay(): BucketClient {
    const { platform, options } = this.#device
    const { relayUrl, relayClientKey: clientKey } = platform
    return createRelayClient({
      relayUrl,
      clientKey,
      keys: this.#keys,
      read: this.#read,
      fetchFn: options.fetchFn,
    })
  }

  #payer(maxFee?: bigint): BucketClient {
    const { platform, options } = this.#device
    const { storageKey } = this.#keys
    return (
      options.chain ??
      createBucketClient({ rpcUrl: platform.rpcUrl, storageKey, ...(maxFee !== undefined && { maxFee }) })
    )
  }

  /** Answers with the most that the save may cost. Saves that fail meanwhile wait for the same answer. */
  async #askSelfPay(failure: unknown, fee: bigint | null): Promise<bigint | undefined> {
    if (this.#closed) return undefined
    if (this.#selfPayOk && fee === null) return MAX_USUAL_FEE
    return new Promise((answer) => {
      if (this.#selfPayWaiters.push(answer) > 1) return
      const address = this.#keys.storageAddress
      this.#device.set({ selfPay: { reason: saidOf(failure), address, fee } })
    })
  }

  #assertOpen(): void {
    if (this.#closed) throw lockedBeforeSaved()
  }
}
