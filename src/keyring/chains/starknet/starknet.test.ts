/*
 * Compares the signer with the starknet library, which signs the same requests with the same
 * private key. The helpers at the top rewrite a request into the library's own shapes, and
 * expected() returns its signature and calldata as hex. The tests then take valid requests, the
 * deployment of an account, requests that must be refused, and a run of mutated ones. Nearly every
 * case is the valid request with a few fields replaced, so a change to that request reaches most
 * of the tests.
 */
import { type Call, Signer, type V3InvocationsSignerDetails, constants, hash, transaction } from 'starknet'
import { describe, expect, test } from 'vitest'

import type { StarknetCall, StarknetResourceBounds } from '#core/chains/starknet/starknetTransaction.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { StarknetRequest } from '#keyring/core/signRequests.ts'
import { starknetKey } from '#keyring/core/starknetKeys.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signStarknet, starknetAccountInfo } from './signStarknet.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
/**
 * The order matters: the second account is the one that signs by default, and the first stands for
 * a stranger.
 */
const [other = '', me = ''] = context.accounts().map(({ starknetAddress }) => starknetAddress)
const STRK = '0x04718f5a0fc34cc1af16a1cdee98ffb20c31f5cd61d6ab07201858f4287c938d'
const EXCHANGE = '0x04270219d365d6b017231b52e92b3fb5d7c8378b05e9abc97724537a80e93b0f'
/**
 * The prime of Starknet's field. A felt runs from 0 to P - 1, so P - 1 has to be signed and P
 * itself refused.
 */
const P = 2n ** 251n + 17n * 2n ** 192n + 1n

/**
 * Derivation 1 belongs to the account hd:w1:1, so both sides sign with one key. The empty array
 * only serves the type, as this account's secret is of the kind hd.
 */
const theirs = new Signer(
  await context.borrow('hd:w1:1', (secret) =>
    secret.kind === 'hd' ? starknetKey(secret.seed, 1).privateKey : new Uint8Array(),
  ),
)

const transfer: StarknetCall = {
  to: STRK,
  entrypoint: 'transfer',
  calldata: [other, '2500000000000000000', '0'],
}
const approve: StarknetCall = { to: STRK, entrypoint: 'approve', calldata: [EXCHANGE, '7', '0'] }
/**
 * Counted from 0, word 8 is the receiver, here the account itself. The signer insists on that
 * place and on at least 11 words; this swap has 12.
 */
const swap: StarknetCall = {
  to: EXCHANGE,
  entrypoint: 'multi_route_swap',
  calldata: [STRK, '7', '0', '0x5', '9', '0', '8', '0', me, '0', '0', '1'],
}
/**
 * With 2,000,000 units of l2Gas the cap is 1.6 * 10^16 fri for that part and 1.28 * 10^11 for
 * l1DataGas, far below 50 STRK. The amount of l1Gas is 0, so its price adds nothing.
 */
const bounds = (l2Amount: bigint): StarknetResourceBounds => ({
  l1Gas: { maxAmount: 0n, maxPricePerUnit: 10n ** 15n },
  l2Gas: { maxAmount: l2Amount, maxPricePerUnit: 8n * 10n ** 9n },
  l1DataGas: { maxAmount: 128n, maxPricePerUnit: 10n ** 9n },
})
const valid: StarknetRequest = {
  senderAddress: me,
  calls: [transfer],
  nonce: '0x7',
  resourceBounds: bounds(2_000_000n),
  chainId: '0x534e5f4d41494e',
}
/**
 * Being async, this turns an error thrown at once into a rejection, so the tests can treat each
 * refusal alike.
 */
const sign = async (request: StarknetRequest, accountId = 'hd:w1:1') =>
  signStarknet(context, accountId, request)

const theirBounds = ({ l1Gas, l2Gas, l1DataGas }: StarknetResourceBounds) => {
  const told = ({ maxAmount, maxPricePerUnit }: StarknetResourceBounds['l1Gas']) => ({
    max_amount: `0x${maxAmount.toString(16)}`,
    max_price_per_unit: `0x${maxPricePerUnit.toString(16)}`,
  })
  return { l1_gas: told(l1Gas), l2_gas: told(l2Gas), l1_data_gas: told(l1DataGas) }
}
/**
 * The sender and the chain are fixed here and not read from the request. A signature for another
 * sender or chain would therefore not match.
 */
const details = (request: StarknetRequest) => ({
  walletAddress: me,
  nonce: request.nonce,
  chainId: constants.StarknetChainId.SN_MAIN,
  version: '0x3' as const,
  cairoVersion: '1' as const,
  resourceBounds: theirBounds(request.resourceBounds),
  tip: 0,
  paymasterData: [],
  accountDeploymentData: [],
  nonceDataAvailabilityMode: 'L1',
  feeDataAvailabilityMode: 'L1',
})
/**
 * Going through BigInt makes spellings equal: '7' and '0x07' both become '0x7'.
 */
const hex = (value: string | bigint) => `0x${BigInt(value).toString(16)}`
const theirCalls = (calls: readonly StarknetCall[]): Call[] =>
  calls.map(({ to, entrypoint, calldata }) => ({
    contractAddress: hex(to),
    entrypoint,
    calldata: calldata.map(hex),
  }))

/** The signature and the words that the chain's own library makes of a request. */
async function expected(request: StarknetRequest) {
  const calls = theirCalls(request.calls)
  const signature = await theirs.signTransaction(
    calls,
    details(request) as unknown as V3InvocationsSignerDetails,
  )
  const { r, s } = signature as { r: bigint; s: bigint }
  return {
    signature: [r, s].map(hex),
    calldata: transaction.getExecuteCalldata(calls, '1').map(hex),
  }
}

// The cases include the edges of what is allowed: eight calls, the word P - 1, and a fee of 50 *
// 10^18 fri. For that fee l1DataGas takes over the bounds of l1Gas, whose amount is 0, so the sum
// is exactly 50 STRK.
describe("a request is signed as the chain's own library signs it", () => {
  test.each<[string, StarknetRequest]>([
    ['a transfer', valid],
    ['a swap with its approval', { ...valid, calls: [approve, swap] }],
    ['eight calls', { ...valid, calls: Array.from({ length: 8 }, () => transfer) }],
    ['the largest word', { ...valid, calls: [{ ...transfer, calldata: [other, String(P - 1n), '0'] }] }],
    [
      'the highest fee',
      {
        ...valid,
        resourceBounds: {
          ...bounds(0n),
          l2Gas: { maxAmount: 50n, maxPricePerUnit: 10n ** 18n },
          l1DataGas: bounds(0n).l1Gas,
        },
      },
    ],
  ])('%s', async (_, request) => {
    // The result also has a hash, which the expected object lacks, hence the partial match. A
    // wrong hash would still show, as the signature is made over it.
    expect((await sign(request)).invoke).toMatchObject(await expected(request))
  })

  test('with the deployment of the account', async () => {
    const deploy = { resourceBounds: bounds(1_000_000n) }
    const { publicKey } = await starknetAccountInfo(context, 'hd:w1:1')
    // The deployment takes nonce 0, so the first invocation must carry 1.
    const signed = await sign({ ...valid, nonce: '1', deploy })
    const { classHash = '', salt = '', constructorCalldata = [], contractAddress } = signed.deploy ?? {}
    // The deployment's bounds replace those of the invocation, and the nonce is set to 0 after the
    // spread, so the library signs the deployment and not the transfer.
    const signature = await theirs.signDeployAccountTransaction({
      ...details({ ...valid, ...deploy }),
      nonce: 0,
      classHash,
      addressSalt: salt,
      constructorCalldata: [...constructorCalldata],
      contractAddress: me,
    } as never)
    const { r, s } = signature as { r: bigint; s: bigint }
    expect(signed.deploy?.signature).toEqual([r, s].map(hex))
    expect([contractAddress, salt, constructorCalldata]).toEqual([me, publicKey, ['0x0', publicKey, '0x1']])
    // The library works out the address from the salt, class hash and constructor calldata, with 0
    // as the deployer. Comparing numbers leaves the padding of the text out of it.
    expect(BigInt(hash.calculateContractAddressFromHash(salt, classHash, [...constructorCalldata], 0))).toBe(
      BigInt(me),
    )
  })
})

describe('a request is refused', () => {
  // Without further words the call keeps its own calldata, which serves the case where only the
  // entrypoint changes.
  const calling = (call: StarknetCall, ...calldata: string[]) => ({
    calls: [{ ...call, calldata: calldata.length > 0 ? calldata : call.calldata }],
  })
  const swapFor = (receiver: string) => swap.calldata.map((word) => (word === me ? receiver : word))
  // The cap comes to the given price plus 128 * 10^9 fri for l1DataGas. The first case below thus
  // lands on 50 STRK plus 1 fri. In the second the deployment alone takes exactly 50 STRK, and the
  // invocation's own fee goes over.
  const dear = (fri: bigint) => ({ ...bounds(0n), l2Gas: { maxAmount: 1n, maxPricePerUnit: fri } })
  // Each row lays its change over the valid request. The swap cut to 10 words still names the
  // right receiver in word 8, so its length alone gets it refused.
  test.each<[string, Partial<StarknetRequest>]>([
    ['Refusing to sign: the sender is not this account', { senderAddress: other }],
    ['Not a Starknet address', { senderAddress: '0x0' }],
    ['Refusing to sign: unknown Starknet chain', { chainId: '0x534e5f5345504f4c4941' }],
    ['Refusing to sign: bad call count', { calls: [] }],
    ['Refusing to sign: bad call count', { calls: Array.from({ length: 9 }, () => transfer) }],
    ['Refusing to sign: malformed transfer', calling(transfer, ...transfer.calldata, '0')],
    ['Refusing to sign: approval to an unknown spender', calling(approve, other, '7', '0')],
    ['Refusing to sign: approval to an unknown spender', calling(approve, EXCHANGE, '7')],
    ['Refusing to sign: swap on an unknown contract', calling({ ...swap, to: STRK }, ...swapFor(other))],
    ['Refusing to sign: the swap pays someone else', calling(swap, ...swapFor(other))],
    ['Refusing to sign: the swap pays someone else', calling(swap, ...swap.calldata.slice(0, 10))],
    [
      'Refusing to sign: unsupported Starknet call "upgrade"',
      calling({ ...transfer, entrypoint: 'upgrade' }),
    ],
    ['Value is not a Starknet felt', calling(transfer, other, String(P), '0')],
    ['Value is not a Starknet felt', calling(transfer, other, '', '0')],
    [
      'Refusing to sign: the network fee cap is unreasonably high',
      { resourceBounds: dear(50n * 10n ** 18n - 128n * 10n ** 9n + 1n) },
    ],
    [
      'Refusing to sign: the network fee cap is unreasonably high',
      { nonce: '1', deploy: { resourceBounds: dear(50n * 10n ** 18n - 128n * 10n ** 9n) } },
    ],
    ['Resource bound out of range', { resourceBounds: bounds(-1n) }],
    [
      'Refusing to sign: a first transaction after activation uses nonce 1',
      { nonce: '0', deploy: { resourceBounds: bounds(1n) } },
    ],
  ])('%s', async (refusal, change) => {
    await expect(sign({ ...valid, ...change })).rejects.toThrow(refusal)
  })

  test('of an imported key', async () => {
    await expect(sign(valid, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold Starknet")
  })
})

// A mutated request may be refused or signed. If it is signed, the library must get the same
// signature and calldata from that very request, and each call must be one of the three known
// kinds.
test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const request of mutations({ ...valid, calls: [transfer, approve, swap] }, 200)) {
    const result = await sign(request).catch(() => undefined)
    if (!result) continue
    signed++
    expect(result.invoke).toMatchObject(await expected(request))
    const known = ['transfer', 'approve', 'multi_route_swap']
    expect(known).toEqual(expect.arrayContaining(request.calls.map(({ entrypoint }) => entrypoint)))
  }
  // Without this floor the test would also pass if every mutation were refused and nothing
  // compared.
  expect(signed).toBeGreaterThan(20)
})
