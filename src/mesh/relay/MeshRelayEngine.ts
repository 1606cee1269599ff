import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import {
  type Admission,
  type Held,
  type HeldPacket,
  admitHeldPacket,
  dueForBroadcast,
  dueForLook,
  isAboutOwn,
  isCarried,
  isFinal,
  isHeldPacket,
  isMined,
  isReceipt,
  isSignedBy,
  pickForPeer,
  pruneHeld,
} from '#mesh/core/heldPackets.ts'
import { LinkReassembler, splitForLink } from '#mesh/core/linkChunks.ts'
import {
  STATUS,
  buildReceiptPacket,
  decodeMeshPacket,
  encodeMeshPacket,
  ownTxPacket,
} from '#mesh/core/meshPacket.ts'
import { tokenPaidBy } from '#mesh/core/planOfflineTransfer.ts'
import { decodeMeshCode, meshShareLink, parseMeshText } from '#mesh/meshCode.ts'
import { meshDict } from '#mesh/texts.ts'

import { type Answer, type MeshNetwork, askNetwork, lookOnly } from './askNetwork.ts'
import { candidateOf, transactionIn } from './candidateOf.ts'
import { type OwnMeshPayment, ownPayments } from './ownPayments.ts'

export interface MeshRelayDeps extends MeshNetwork {
  readonly now: () => number
  readonly load: () => Promise<unknown>
  readonly save: (held: Held) => Promise<unknown>
  readonly online: () => boolean
  /** Whether the user carries other people's packets. */
  readonly relay: () => boolean
  readonly write?: (peer: string, chunks: Uint8Array[]) => Promise<unknown>
  readonly close?: (peer: string) => Promise<unknown>
  readonly changed?: () => void
}

/** "unstored": the list could not be read, or an own payment not written. */
export type IngestResult = Admission | 'invalid' | 'off' | 'unstored'

const MESH_LOCK = 'zelvar-mesh'
const MAX_PEERS_ON_RECORD = 256

/** Keeps packets, hands them to peers, and broadcasts them whenever the device is online. */
export class MeshRelayEngine {
  readonly stats = { relayed: 0, received: 0, handed: 0, peers: 0 }
  private readonly deps: MeshRelayDeps
  private readonly given = new Map<string, Set<string>>()
  private readonly reasm = new LinkReassembler()
  private held: Held = []
  /** The last write failed, so memory is ahead of the store. */
  private unsaved = false
  /** Raised by a wipe: work that began before it stops. */
  private life = 0
  private msgId = 0
  private ticking: Promise<unknown> = Promise.resolve()

  constructor(deps: MeshRelayDeps) {
    this.deps = deps
  }

  /** Takes up the list as it is stored now, also by another tab. Rejects when it can't be read. */
  ready(): Promise<void> {
    return this.commit((held) => pruneHeld(held, this.deps.now()))
  }

  async ingest(
    bytes: Uint8Array,
    via: string,
    mine: boolean,
  ): Promise<{ result: IngestResult; id?: string }> {
    const candidate = attempt(() => candidateOf(bytes, via, mine, this.nowS()))
    if (!candidate) return { result: 'invalid' }
    let result = 'off' as IngestResult
    const admit = (held: Held) => {
      if (!mine && via !== 'qr' && !isAboutOwn(held, candidate) && !this.deps.relay()) return held
      const admitted = admitHeldPacket(held, candidate, this.deps.now())
      result = admitted.result
      return admitted.held
    }
    await this.commit(admit, { mustStore: mine }).catch(() => (result = 'unstored'))
    if (result === 'added' && !mine) this.stats.received++
    return { result, id: candidate.id }
  }

  /** When it throws, the payment is kept nowhere and has not left the device. */
  async submitOwn(signedTx: Hex, chainId: number): Promise<{ hash: string; text: string }> {
    const packet = attempt(() => ownTxPacket(signedTx, chainId, this.nowS()))
    const bytes = packet && attempt(() => encodeMeshPacket(packet))
    const { result, id } = await this.ingest(bytes ?? new Uint8Array(), 'self', true)
    if (result === 'full' || result === 'unstored') throw new UserError(meshDict.t(`error.${result}`))
    if (!packet || !id) throw new UserError(meshDict.t('error.invalid'))
    void this.tick()
    return { hash: id, text: meshShareLink(packet) }
  }

  async importText(text: string): Promise<IngestResult> {
    const bytes = attempt(() => encodeMeshPacket(parseMeshText(text)))
    if (!bytes) return 'invalid'
    const { result } = await this.ingest(bytes, 'qr', false)
    if (result === 'added' || result === 'duplicate') void this.tick()
    return result
  }

  async onData(peer: string, chunk: Uint8Array): Promise<void> {
    const bytes = this.reasm.push(peer, chunk, this.deps.now())
    if (bytes && (await this.ingest(bytes, peer, false)).result === 'added') void this.tick()
  }

  onGone(peer: string): void {
    this.reasm.forget(peer)
  }

  /** How many packets the peer was handed. */
  async onPeer(peer: string, maxWrite: number): Promise<number> {
    const count = await this.handOn(peer, maxWrite).catch(() => 0)
    await this.deps.close?.(peer).catch(() => undefined)
    return count
  }

  /** One pass, after the one under way. Never rejects: the next pass tries again. */
  tick(): Promise<unknown> {
    return (this.ticking = this.ticking.then(() => this.pass()).catch(() => undefined))
  }

  own(): OwnMeshPayment[] {
    return ownPayments(this.held, this.deps.now())
  }

  counts(): { carrying: number; receipts: number } {
    return { carrying: this.held.filter(isCarried).length, receipts: this.held.filter(isReceipt).length }
  }

  /** The nonce after the address's own unsettled payments from `baseNonce` on, and what they spend in all. */
  queuedFor(
    address: string,
    baseNonce: number,
    token = 'native',
  ): { nextNonce: number; spendWei: bigint; tokenRaw: bigint } {
    const queued = this.held.filter(
      (one) => one.mine && isSignedBy(one, address) && (one.nonce ?? -1) >= baseNonce && !isFinal(one),
    )
    return {
      nextNonce: Math.max(baseNonce, ...queued.map(({ nonce = 0 }) => nonce + 1)),
      spendWei: queued.reduce((sum, { spendWei = '0' }) => sum + BigInt(spendWei), 0n),
      tokenRaw: queued.reduce((sum, { packet }) => sum + tokenPaidBy(transactionIn(packet), token), 0n),
    }
  }

  forgetOwn(hash: string): Promise<void> {
    return this.commit((held) => held.filter((one) => isCarried(one) || one.txHash !== hash.toLowerCase()))
  }

  dropOthers(): Promise<void> {
    return this.commit((held) => held.filter((one) => one.mine || isAboutOwn(held, one)))
  }

  /** After a wipe: nothing in memory may find its way back into the store. */
  forgetAll(): void {
    this.life++
    this.held = []
    this.unsaved = false
    this.given.clear()
  }

  /** Every change reads the store first, under a lock that all tabs share. A list that didn't load is never saved over. */
  private async commit(change: (held: Held) => Held, { mustStore = false } = {}): Promise<void> {
    const born = this.life
    await withLock(MESH_LOCK, async () => {
      const before = await this.read()
      if (born !== this.life) throw new Error('The wallet was removed.')
      const after = change(before)
      if (after !== before || this.unsaved) {
        try {
          await this.deps.save(after)
          this.unsaved = false
        } catch (error) {
          if (mustStore) throw error
          this.unsaved = true
        }
      }
      this.held = after
    })
    this.deps.changed?.()
  }

  private async read(): Promise<Held> {
    const list = (await this.deps.load()) ?? []
    if (!Array.isArray(list)) throw new TypeError('The held packets are not a list.')
    const stored = list.filter(isHeldPacket)
    if (!this.unsaved) return stored
    // Of what another tab stored meanwhile, own payments are what must not be lost.
    return [...this.held, ...stored.filter(({ id, mine }) => mine && !this.held.some((one) => one.id === id))]
  }

  private async handOn(peer: string, maxWrite: number): Promise<number> {
    await this.ready()
    const { write, relay, now, changed } = this.deps
    if (!write) return 0
    this.stats.peers++
    const given = this.given.get(peer) ?? new Set<string>()
    const picked = pickForPeer(this.held, given, now()).filter(({ mine }) => mine || relay())
    if (picked.length === 0) return 0
    const chunks = picked.flatMap(({ packet: code }) => {
      const packet = decodeMeshPacket(decodeMeshCode(code))
      return splitForLink(encodeMeshPacket({ ...packet, hops: packet.hops - 1 }), this.msgId++, maxWrite)
    })
    await write(peer, chunks)
    if (this.given.size > MAX_PEERS_ON_RECORD) this.given.clear()
    this.given.set(peer, new Set([...given, ...picked.map(({ id }) => id)]))
    this.stats.handed += picked.length
    changed?.()
    return picked.length
  }

  private async pass(): Promise<void> {
    const born = this.life
    await this.ready()
    if (!this.deps.online()) return
    const toLookUp = dueForLook(this.held, this.deps.now())
    for (const entry of [...dueForBroadcast(this.held, this.deps.now()), ...toLookUp]) {
      const answer = await (toLookUp.includes(entry) ? lookOnly : askNetwork)(this.deps, entry)
      if (born !== this.life) return
      await this.settle(entry, answer)
    }
  }

  private async settle(asked: HeldPacket, answer: Answer): Promise<void> {
    await this.commit((held) => {
      const entry = held.find(({ id }) => id === asked.id)
      // Another tab may have got further meanwhile.
      if (!entry || isMined(entry)) return held
      const { counts, block: _, ...learned } = answer
      const tried = { ...entry, ...learned, tries: entry.tries + Number(counts), lastTryAt: this.deps.now() }
      const after = held.map((one) => (one === entry ? tried : one))
      return pruneHeld(entry.mine ? after : this.withReceipt(after, entry, answer), this.deps.now())
    })
  }

  /** News of another person's payment travels back to them. */
  private withReceipt(held: Held, entry: HeldPacket, { outcome: status, block = 0n }: Answer): Held {
    if (!status || status === entry.outcome) return held
    if (!entry.outcome && status !== STATUS.refused) this.stats.relayed++
    const at = this.nowS()
    const receipt = buildReceiptPacket({ txHash: entry.txHash, status, block, at }, entry.chainId, at)
    return admitHeldPacket(held, candidateOf(encodeMeshPacket(receipt), 'self', false, at), this.deps.now())
      .held
  }

  private nowS(): number {
    return Math.floor(this.deps.now() / 1000)
  }
}
