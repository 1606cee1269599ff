import { isAddressEqual, type Address, type Hex, type SignedAuthorization } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Service } from '#world/service.ts'
import { answerPaid, health } from '#world/sponsor/relay.ts'
import type { Relayer } from '#world/sponsor/relayer.ts'

import { PASSKEY_ACCOUNTS } from './places.ts'

interface Delegation {
  address: Address
  authorization: SignedAuthorization
}

type Operation = { address: Address; deadline?: string } & (
  | { kind: 'enrol'; x: Hex; y: Hex; signature: Hex }
  | { kind: 'execute'; keyId: Hex; calls: { to: Address; value: string; data: Hex }[]; auth: object }
)

/** `/monad-sponsor` for passkey accounts: points accounts at version 2, and submits enrolments and signed batches. */
export function passkeyRelay(relayer: Relayer): Service {
  return async ({ method, path, body }) => {
    if (path === '/health') return Response.json({ ...(await health(relayer)), passkeyMigration: true })
    if (method !== 'POST') return undefined
    if (path === '/passkey') return answerPaid(relayer, () => submit(relayer, JSON.parse(body) as Operation))
    if (path !== '/delegate') return undefined
    const delegation = JSON.parse(body) as Delegation
    if (!isAddressEqual(delegation.authorization.address, PASSKEY_ACCOUNTS[2])) return undefined
    return answerPaid(relayer, () => delegate(relayer, delegation))
  }
}

async function delegate(relayer: Relayer, { address, authorization }: Delegation) {
  const { client, mined } = relayer
  const txHash = await mined(
    client.sendTransaction({ to: address, authorizationList: [authorization], gas: 100_000n }),
  )
  // The network skips an invalid authorisation without reverting.
  if ((await versionOf(relayer, address)) !== 2) throw new Error('the authorisation was not accepted')
  return { delegated: true, txHash }
}

async function submit(relayer: Relayer, operation: Operation) {
  const { client, mined } = relayer
  const { address } = operation
  const version = await versionOf(relayer, address)
  if (!version) throw new Error('not a passkey account')
  if (operation.kind === 'execute' && (version === 2) !== 'deadline' in operation)
    throw new Error(`wrong arguments for version ${version}`)
  const { abi } = contract(`passkeyAccount/PasskeyAccountV${version}`)
  const { request } = await client.simulateContract({ address, abi, ...callOf(operation) })
  return { sponsored: true, txHash: await mined(client.writeContract(request)) }
}

function callOf(operation: Operation) {
  const deadline = operation.deadline === undefined ? [] : [BigInt(operation.deadline)]
  if (operation.kind === 'enrol')
    return {
      functionName: 'enrolWithSignature',
      args: [operation.x, operation.y, ...deadline, operation.signature],
    }
  const calls = operation.calls.map((call) => ({ ...call, value: BigInt(call.value) }))
  return { functionName: 'executeWithPasskey', args: [calls, operation.keyId, ...deadline, operation.auth] }
}

async function versionOf({ client }: Relayer, address: Address): Promise<1 | 2 | undefined> {
  const code = await client.getCode({ address })
  return ([1, 2] as const).find(
    (version) => code === `0xef0100${PASSKEY_ACCOUNTS[version].slice(2).toLowerCase()}`,
  )
}
