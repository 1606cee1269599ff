import { poll, type StopPoll } from '#lib/poll.ts'
import { type RecordList, recordList, type RecordListOptions } from '#lib/recordList.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export interface TrackedOrdersOptions<Order> extends Omit<RecordListOptions<Order>, 'key'> {
  /** The storage key of one owner's list. */
  keyOf: (owner: string) => string
  isFinal: (order: Order) => boolean
  /**
   * Asks the service about one open order, and returns how to change it. The change is applied to the order as it is
   * stored by then, which may have been paid meanwhile. Returning nothing, throwing or timing out changes nothing.
   */
  checkStatus: (order: Order, signal: AbortSignal) => Promise<((stored: Order) => Order) | undefined>
  everyMs: number
  /** After a status check has made an order final; in one tab only, once. */
  onFinal?: (order: Order) => void
}

export interface StillOpen<Order> {
  readonly order: Order
  readonly isAnswered: boolean
}

/** One owner's stored orders. Write an order before paying for it, so that a reload finds it. */
export interface TrackedOrders<Order> extends RecordList<Order> {
  /** Those that weren't settled when the service was last asked. */
  readOpen: () => Promise<readonly Order[]>
  /** Asks the service once, within `timeoutMs`. Without an answer about an order, it may have been settled since. */
  stillOpen: (timeoutMs: number) => Promise<readonly StillOpen<Order>[]>
  /**
   * Checks the open orders, now and at intervals, until the returned function is called. All followers share one loop.
   * `onChange` hears of every write here and of every round, which also brings what other tabs wrote.
   */
  follow: (onChange?: () => void) => () => void
}

const CHECK_TIMEOUT_MS = 10_000

/** Orders that a service settles in its own time. The result gives each owner's list, always the same object. */
export function trackedOrders<Order>(
  options: TrackedOrdersOptions<Order>,
): (owner: string) => TrackedOrders<Order> {
  const byKey = new Map<string, TrackedOrders<Order>>()
  return (owner) => {
    const key = options.keyOf(owner)
    const orders = byKey.get(key) ?? ordersUnder(key, options)
    byKey.set(key, orders)
    return orders
  }
}

function ordersUnder<Order>(key: string, options: TrackedOrdersOptions<Order>): TrackedOrders<Order> {
  const { idOf, isFinal, checkStatus, everyMs, onFinal } = options
  const list = recordList({ isSettled: isFinal, ...options, key })
  const followers = new Set<{ onChange: (() => void) | undefined }>()
  let loop: StopPoll | undefined

  const notify = () => followers.forEach(({ onChange }) => onChange?.())
  const readOpen = async () => (await list.read()).filter((order) => !isFinal(order))

  /** Whether the service has answered. */
  const refresh = async (order: Order, stopped: AbortSignal, timeoutMs = CHECK_TIMEOUT_MS) => {
    const signal = AbortSignal.any([stopped, AbortSignal.timeout(timeoutMs)])
    const change = await withTimeout(checkStatus(order, signal), timeoutMs, undefined)
    // After a stop the wallet may have been wiped, and a write would bring its key back.
    if (!change || stopped.aborted) return false
    let changed: Order | undefined
    await list.patch(idOf(order), (stored) => (isFinal(stored) ? stored : (changed = change(stored))))
    notify()
    if (changed !== undefined && isFinal(changed)) onFinal?.(changed)
    return true
  }
  const round = async (stopped: AbortSignal) => {
    notify()
    await Promise.allSettled((await readOpen()).map((order) => refresh(order, stopped)))
  }
  const written =
    <Args extends unknown[]>(write: (...args: Args) => Promise<void>) =>
    async (...args: Args) => {
      await write(...args)
      notify()
      loop?.now()
    }

  return {
    read: list.read,
    add: written(list.add),
    save: written(list.save),
    patch: written(list.patch),
    change: written(list.change),
    readOpen,
    stillOpen: async (timeoutMs) => {
      const { signal } = new AbortController()
      const asked = (await readOpen()).map(
        async (order) => [idOf(order), await refresh(order, signal, timeoutMs).catch(() => false)] as const,
      )
      const answers = new Map(await Promise.all(asked))
      return (await readOpen()).map((order) => ({ order, isAnswered: answers.get(idOf(order)) === true }))
    },
    follow: (onChange) => {
      const follower = { onChange }
      followers.add(follower)
      loop ??= poll(round, { everyMs })
      return () => {
        followers.delete(follower)
        if (followers.size > 0) return
        loop?.()
        loop = undefined
      }
    },
  }
}
