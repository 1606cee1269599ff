// Holds nothing in memory: the browser ends it after 30 idle seconds, also while somebody reads an approval.

import {
  type Call,
  type ExtApprovalRequest,
  METHOD_PREFIX,
  type Reply,
  type ToSite,
  isExtConnect,
} from '#extension/messages.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import {
  type DappConnection,
  NO_CONNECTION,
  type ProviderEvent,
  accountsChanged,
  hexChainId,
  routeSiteCall,
  siteAccounts,
} from '#guard/core/routeSiteCall.ts'
import { siteNearAccount } from '#guard/near/nearAnswers.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

/** As the browser names it, never as the page does. */
export interface Caller {
  readonly origin: string
  readonly tabId: number
  readonly documentId: string
}

interface Pending {
  /** Names it to the wallet. */
  readonly id: string
  /** Names it to the site. */
  readonly callId: string
  readonly caller: Caller
  readonly request: ExtApprovalRequest
  /** Missing while an earlier request of the site is on the screen. */
  readonly windowId?: number
  /** The person has said yes, and the page is signing or sending. */
  readonly isWorking?: boolean
}

export interface Records {
  /** Kept for good, by origin. */
  sites: Record<string, DappConnection>
  /** Kept while the browser runs, in order of arrival. A list, since the browser sorts a record by its keys. */
  pending: readonly Pending[]
}

export interface Platform {
  read: <Name extends keyof Records>(name: Name) => Promise<Records[Name]>
  write: <Name extends keyof Records>(name: Name, value: Records[Name]) => Promise<unknown>
  networks: () => Promise<readonly ChainDescriptor[]>
  askNode: (chain: ChainDescriptor, method: string, params: readonly unknown[]) => Promise<Reply>
  openWindow: (path: string) => Promise<number>
  /** Brings it to the front; false when it is gone. */
  raiseWindow: (windowId: number) => Promise<boolean>
  closeWindow: (windowId: number) => Promise<unknown>
  /** Reaches only the document that asked, and does not fail when that is gone. */
  tell: (caller: Caller, message: ToSite) => void
  /** Reaches every tab of the origin; without one, every tab. */
  emit: (event: ProviderEvent, origin?: string) => Promise<unknown>
}

/** Pending calls share the 10 MB of session storage with the kept unlock. */
const MAX_CALL_CHARS = 1_000_000
/** Of one site. */
const MAX_WAITING = 20

const refusal = (code: number, message: string): Reply => ({ error: { code, message } })
const REJECTED = refusal(4001, 'User rejected the request')
const UNSURE = refusal(
  -32603,
  'The wallet closed while it carried out the request. It may have gone through: check before you send it again.',
)
const DISCONNECTED: readonly ProviderEvent[] = [
  accountsChanged([]),
  { ns: 'solana', event: 'disconnect', data: null },
  { ns: 'near', event: 'signOut', data: null },
]

export function createDesk(platform: Platform) {
  const { read, write, tell, emit } = platform

  // One at a time: a window closes right after its approval, and that must not count as a rejection.
  let last: Promise<unknown> = Promise.resolve()
  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = last.then(work)
    last = result.catch(() => undefined)
    return result
  }

  async function fromSite(caller: Caller, text: string): Promise<void> {
    const call = readCall(text)
    if (!call) return
    const reply = await (text.length > MAX_CALL_CHARS
      ? refusal(-32602, 'That request is too large.')
      : route(caller, call).catch(() => refusal(-32603, 'Request failed')))
    if (reply) tell(caller, { id: call.id, ...reply })
  }

  /** Nothing when the person is asked. A slow node holds up nobody else. */
  async function route(caller: Caller, call: Call): Promise<Reply | undefined> {
    const decided = await inTurn(async () => {
      const [networks, { [caller.origin]: site }] = await Promise.all([platform.networks(), read('sites')])
      const chainOf = (id: number) => networks.find(({ chainId }) => chainId === id)
      const to = routeSiteCall(call, site, {
        hasChain: (id) => chainOf(id) !== undefined,
        nearSignIn: (nearAddress) => siteNearAccount({ nearAddress }),
      })
      if (to.is === 'ask') return ask(caller, call, site ?? NO_CONNECTION)
      if (to.is === 'refuse') return { error: to.error }
      if (to.is === 'proxy') return { node: chainOf((site ?? NO_CONNECTION).chainId) as ChainDescriptor }
      if (to.connection === null) await forget(caller.origin)
      else if (to.connection) await keep(caller.origin, to.connection)
      if (to.emit) await emit(to.emit, caller.origin)
      return { result: to.result }
    })
    return decided && 'node' in decided ? platform.askNode(decided.node, call.method, call.params) : decided
  }

  async function ask(caller: Caller, call: Call, site: DappConnection): Promise<Reply | undefined> {
    const { origin } = caller
    const method = METHOD_PREFIX[call.ns] + call.method
    // A page that only looks for an earlier connection, on every load.
    if (method === 'sol_connect' && asRecord(call.params[0])['silent'] === true) return { result: null }
    const pending = await read('pending')
    const waiting = ofSite(pending, origin)
    if (waiting.length >= MAX_WAITING || JSON.stringify(waiting).length > MAX_CALL_CHARS)
      return refusal(-32002, 'Too many requests are waiting in ZELVAR already.')
    const request: ExtApprovalRequest = {
      origin,
      method,
      params: call.params,
      chainId: hexChainId(site.chainId),
      granted: site.evmAccounts,
      grantedSolana: site.solanaAccount,
      grantedNear: site.nearAccount,
    }
    await write('pending', [...pending, { id: crypto.randomUUID(), callId: call.id, caller, request }])
    await present(origin)
    return undefined
  }

  async function present(origin: string): Promise<void> {
    const pending = await read('pending')
    const [asked] = ofSite(pending, origin)
    if (!asked) return
    const { id } = asked
    if (asked.windowId !== undefined && (await platform.raiseWindow(asked.windowId))) return
    try {
      const windowId = await platform.openWindow(`index.html?zelvarApprove=${id}`)
      await write('pending', changed(pending, id, { windowId }))
    } catch {
      await answer(id, refusal(-32603, 'Request failed'))
    }
  }

  async function keep(origin: string, connection: DappConnection) {
    await write('sites', { ...(await read('sites')), [origin]: connection })
  }

  async function forget(origin: string) {
    const { [origin]: _, ...others } = await read('sites')
    await write('sites', others)
    await reject((one) => one.caller.origin === origin)
  }

  /** Closes windows, too. What is being carried out runs to its end. */
  async function reject(matches: (asked: Pending) => boolean) {
    const rejected = (await read('pending')).filter((one) => !one.isWorking && matches(one))
    for (const { windowId } of rejected) if (windowId !== undefined) await platform.closeWindow(windowId)
    await settle(rejected, () => REJECTED)
  }

  /** The sites hear it first: a failed write must not turn a result into a rejection. */
  async function settle(settled: readonly Pending[], replyTo: (asked: Pending) => Reply) {
    for (const asked of settled) tell(asked.caller, { id: asked.callId, ...replyTo(asked) })
    const ids = new Set(settled.map(({ id }) => id))
    const left = (await read('pending')).filter(({ id }) => !ids.has(id))
    await write('pending', left)
  }

  async function answer(id: string, reply: Reply) {
    const pending = await read('pending')
    const asked = pending.find((one) => one.id === id)
    if (!asked) return
    const { origin, method } = asked.request
    // Whoever presses "Connect" again and again wants one connection.
    const isAnswered = ({ id: other, request }: Pending) =>
      other === id || (isExtConnect(method) && request.method === method)
    await settle(ofSite(pending, origin).filter(isAnswered), () => reply)
    await present(origin)
  }

  async function approve(
    id: string,
    { origin, method }: ExtApprovalRequest,
    { result = null, accounts }: Record<string, unknown>,
  ) {
    const site = (await read('sites'))[origin] ?? NO_CONNECTION
    if (method === 'eth_requestAccounts') {
      const evmAccounts = asList(accounts) as string[]
      await keep(origin, { ...site, evmAccounts })
      await emit(accountsChanged(evmAccounts), origin)
      return answer(id, { result: siteAccounts(evmAccounts) })
    }
    if (method === 'sol_connect')
      await keep(origin, { ...site, solanaAccount: String(asRecord(result)['publicKey']) })
    if (method === 'near_signIn')
      await keep(origin, { ...site, nearAccount: String(asRecord(asList(result)[0])['accountId']) })
    return answer(id, { result })
  }

  async function fromWallet(message: Record<string, unknown>): Promise<unknown> {
    const id = String(message['id'])
    const pending = await read('pending')
    const asked = pending.find((one) => one.id === id)
    switch (message['type']) {
      case 'zelvar-get-approval':
        // A window that was reloaded in the middle of sending must not offer the request again.
        if (asked?.isWorking) await answer(id, UNSURE)
        return asked && !asked.isWorking ? asked.request : null
      case 'zelvar-working':
        await write('pending', changed(pending, id, { isWorking: message['on'] === true }))
        return { ok: true }
      case 'zelvar-approve':
        if (asked) await approve(id, asked.request, message)
        return { ok: true }
      case 'zelvar-reject': {
        const reason = asText(message['reason'])
        await answer(id, reason ? refusal(4001, reason) : REJECTED)
        return { ok: true }
      }
      case 'zelvar-list-conns':
        return Object.entries(await read('sites')).map(([origin, site]) => ({
          origin,
          accounts: site.evmAccounts,
          ...(site.nearAccount && { near: site.nearAccount }),
          ...(site.solanaAccount && { solana: site.solanaAccount }),
        }))
      case 'zelvar-revoke-conn': {
        const origin = String(message['origin'])
        await forget(origin)
        for (const event of DISCONNECTED) await emit(event, origin)
        return undefined
      }
      // The sites' records go with the wallet's database.
      case 'zelvar-wiped':
        await reject(() => true)
        for (const event of DISCONNECTED) await emit(event)
        return { ok: true }
      default:
        return undefined
    }
  }

  /** Whoever closes a window turns away all that its site has waiting. */
  async function windowClosed(windowId: number) {
    const pending = await read('pending')
    const closed = pending.find((one) => one.windowId === windowId)
    if (!closed) return
    await settle(ofSite(pending, closed.caller.origin), ({ isWorking }) => (isWorking ? UNSURE : REJECTED))
  }

  async function pageGone(documentId: string) {
    const gone = (await read('pending')).find(({ caller }) => caller.documentId === documentId)
    if (!gone) return
    await reject(({ caller }) => caller.documentId === documentId)
    await present(gone.caller.origin)
  }

  return {
    fromSite,
    fromWallet: (message: Record<string, unknown>) => inTurn(() => fromWallet(message)),
    windowClosed: (windowId: number) => inTurn(() => windowClosed(windowId)),
    pageGone: (documentId: string) => inTurn(() => pageGone(documentId)),
  }
}

const ofSite = (pending: Records['pending'], origin: string) =>
  pending.filter(({ caller }) => caller.origin === origin)

const changed = (pending: Records['pending'], id: string, change: Partial<Pending>) =>
  pending.map((one) => (one.id === id ? { ...one, ...change } : one))

function readCall(text: string): Call | undefined {
  const { id, ns, method, params } = asRecord(attempt(() => JSON.parse(text) as unknown))
  if (typeof id !== 'string' || (ns !== 'evm' && ns !== 'solana' && ns !== 'near')) return undefined
  const given = params ?? []
  return { id, ns, method: asText(method), params: Array.isArray(given) ? given : [given] }
}
