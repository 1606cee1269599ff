import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

const OUTPUT = '{ tokenType value intentHash outputIndex }'
const QUERY = `subscription ($a: UnshieldedAddress!) {
  unshieldedTransactions(address: $a, transactionId: 0) {
    ... on UnshieldedTransaction { createdUtxos ${OUTPUT} spentUtxos ${OUTPUT} }
    ... on UnshieldedTransactionsProgress { highestTransactionId }
  }
}`
const NIGHT = /^(?:0x)?0{64}$/
const TOTAL_MS = 20_000
const IDLE_MS = 2500

/** The unshielded NIGHT. The indexer has no balance query, so the address's history is replayed. */
export function getMidnightBalance(address: string, url = chainNodes.midnight): Promise<ChainBalance> {
  return chainBalance(6, () => replay(address, url))
}

function replay(address: string, url: string): Promise<bigint> {
  return new Promise((resolve, reject) => {
    const socket = new WebSocket(url, 'graphql-transport-ws')
    const unspent = new Map<string, bigint>()
    let isCaughtUp = false
    let hasHistory = false
    let idle: ReturnType<typeof setTimeout> | undefined

    const listening = new AbortController()
    const finish = (isComplete: boolean) => {
      clearTimeout(total)
      clearTimeout(idle)
      listening.abort()
      socket.close()
      if (isComplete) resolve([...unspent.values()].reduce((sum, value) => sum + value, 0n))
      else reject(new Error('The Midnight indexer broke off.'))
    }
    const giveUp = () => finish(isCaughtUp)
    const total = setTimeout(giveUp, TOTAL_MS)
    const restartIdle = () => {
      clearTimeout(idle)
      idle = setTimeout(giveUp, IDLE_MS)
    }
    const send = (message: object) => socket.send(JSON.stringify(message))

    const onEntry = ({ highestTransactionId, createdUtxos, spentUtxos }: Record<string, unknown>) => {
      if (typeof highestTransactionId === 'number') {
        isCaughtUp = true
        if (hasHistory || highestTransactionId === 0) finish(true)
        return
      }
      hasHistory = true
      for (const [key, value] of nightOutputs(createdUtxos)) unspent.set(key, value)
      for (const [key] of nightOutputs(spentUtxos)) unspent.delete(key)
    }
    const onMessage = ({ data }: MessageEvent) => {
      restartIdle()
      const { type, payload } = asRecord(attempt((): unknown => JSON.parse(asText(data))))
      if (type === 'connection_ack')
        send({ id: '1', type: 'subscribe', payload: { query: QUERY, variables: { a: address } } })
      else if (type === 'complete') finish(true)
      else if (type === 'error' || asList(asRecord(payload)['errors']).length > 0) finish(false)
      else if (type === 'next')
        onEntry(asRecord(asRecord(asRecord(payload)['data'])['unshieldedTransactions']))
    }
    const onOpen = () => {
      restartIdle()
      send({ type: 'connection_init' })
    }
    const { signal } = listening
    socket.addEventListener('open', onOpen, { signal })
    socket.addEventListener('message', onMessage, { signal })
    socket.addEventListener('error', () => finish(false), { signal })
    socket.addEventListener('close', giveUp, { signal })
  })
}

function nightOutputs(outputs: unknown): [key: string, value: bigint][] {
  return asList(outputs)
    .map(asRecord)
    .filter(({ tokenType }) => NIGHT.test(asText(tokenType)))
    .map(({ intentHash, outputIndex, value }) => [
      JSON.stringify([intentHash, outputIndex]),
      asUnits(value) ?? 0n,
    ])
}
