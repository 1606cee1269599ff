/*
 * Tests what the EVM signers sign and, above all, what they refuse: transactions, personal
 * messages, typed data, operations on the account itself and delegations. Accepted requests are
 * mostly checked by recovering the signer with viem, so the bytes must both say what was asked and
 * come from the right key. Refusals are checked by their sentence. The context, the two addresses
 * and the vault address are made once at load and shared.
 */
import {
  encodeFunctionData,
  hashTypedData,
  keccak256,
  parseAbi,
  parseTransaction,
  recoverMessageAddress,
  recoverTransactionAddress,
  recoverTypedDataAddress,
} from 'viem'
import { recoverAuthorizationAddress } from 'viem/utils'
import { describe, expect, test } from 'vitest'

import { mutations } from '#keyring/worker/testing/mutations.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { agentVaultAddressOf } from './agentVaultKey.ts'
import { signAccountOperation } from './signAccountOperation.ts'
import { signAuthorization } from './signAuthorization.ts'
import { signEvmTransaction } from './signEvmTransaction.ts'
import { signPersonalMessage } from './signPersonalMessage.ts'
import { signTypedData } from './signTypedData.ts'

const context = await testContext()
const ME = 'hd:w1:0'
const [mine, other] = context.accounts().map(({ evmAddress }) => evmAddress as `0x${string}`)
/**
 * The vault belongs to account 1 while the tests sign as account 0, so its refusal below covers
 * the vaults of the wallet's other accounts too.
 */
const vault = await context.borrow('hd:w1:1', agentVaultAddressOf)
const FRIEND = '0x000000000000000000000000000000000000dEaD'

describe('a transaction', () => {
  test.each([
    [
      'of today',
      { type: 'eip1559', chainId: 143, nonce: 3, to: FRIEND, value: 5n, gas: 21000n, maxFeePerGas: 9n },
    ],
    [
      'of the first kind',
      { type: 'legacy', chainId: 143, nonce: 0, to: FRIEND, value: 5n, gas: 21000n, gasPrice: 9n },
    ],
    ['that creates a contract', { type: 'eip1559', chainId: 1, nonce: 1, data: '0x6000', gas: 90000n }],
  ] as const)('%s is signed by the account', async (_, transaction) => {
    const signed = await signEvmTransaction(context, ME, transaction)
    expect(await recoverTransactionAddress({ serializedTransaction: signed as `0x02${string}` })).toBe(mine)
  })

  // Each changed request may be refused. If it is signed, the bytes must say the same as the
  // request.
  test('says what was asked for, whatever was changed in the request', async () => {
    const valid = {
      chainId: 143,
      nonce: 3,
      to: FRIEND as `0x${string}`,
      value: 5n,
      gas: 21_000n,
      maxFeePerGas: 9n,
      maxPriorityFeePerGas: 2n,
    }
    let signed = 0
    for (const request of mutations(valid)) {
      // The async wrapper turns a synchronous throw into a rejection, so that `catch` sees both
      // kinds of refusal.
      const serialized = await (async () =>
        signEvmTransaction(context, ME, { type: 'eip1559', data: '0xa9059cbb', ...request }))().catch(
        () => undefined,
      )
      if (!serialized) continue
      signed++
      const said = parseTransaction(serialized)
      expect(await recoverTransactionAddress({ serializedTransaction: serialized as `0x02${string}` })).toBe(
        mine,
      )
      // An empty number or text is left out of the bytes.
      const nothing = {
        to: '',
        value: 0n,
        gas: 0n,
        nonce: 0,
        maxFeePerGas: 0n,
        maxPriorityFeePerGas: 0n,
      }
      // What was parsed comes last and overrides the empty defaults, which fill in only what the
      // bytes leave out. Addresses are compared without regard to case, and a missing nonce counts
      // as 0.
      expect({ ...nothing, ...said }).toMatchObject({
        ...request,
        to: expect.stringMatching(new RegExp(`^${request.to}$`, 'i')) as string,
        nonce: request.nonce || 0,
      })
    }
    // Refused requests are skipped above, so without this count a signer that refused everything
    // would pass.
    expect(signed).toBeGreaterThan(20)
  })

  test('never calls the account’s own code, except to end a session', async () => {
    // 36 bytes, as long as a real `revokeSession(address)` call: a selector of 4 and one argument
    // of 32. Only the selector is wrong, so the length alone must not be enough.
    const revoke = `0x${'ab'.repeat(36)}` as const
    // The account's address is given in lower case, so the rule can't depend on the checksummed
    // spelling.
    const sign = (data: `0x${string}`, to = mine?.toLowerCase()) =>
      signEvmTransaction(context, ME, { chainId: 143, to: to as `0x${string}`, data, type: 'eip1559' })
    for (const data of ['0x00', revoke] as const) {
      await expect(sign(data)).rejects.toThrow("your account's own code")
      // The same data is fine for another account: what counts is data sent to oneself.
      expect(await sign(data, other)).toMatch(/^0x02/)
    }
    expect(await sign('0x')).toMatch(/^0x02/)
    const end = encodeFunctionData({ abi: parseAbi(['function revokeSession(address)']), args: [FRIEND] })
    expect(await sign(end)).toMatch(/^0x02/)
    // One byte more than the real call, 37 instead of 36, is refused although the selector and the
    // argument are right.
    await expect(sign(`${end}00`)).rejects.toThrow("your account's own code")
  })

  test('never writes to the stealth registry', async () => {
    const to = '0x6538e6bf4b0ebd30a8ea093027ac2422ce5d6538'
    // There is no data in this request, so the recipient alone is the reason for the refusal.
    await expect(signEvmTransaction(context, ME, { chainId: 143, to, type: 'eip1559' })).rejects.toThrow(
      'This account never writes to the stealth registry',
    )
  })
})

describe('a message', () => {
  // The second value is how viem must read the message. Hex of whole bytes is signed as those
  // bytes, and "0x" as none; "0xzz" is no hex and is signed as four characters.
  test.each([
    ['hello', 'hello'],
    ['0x', { raw: '0x' }],
    ['0x00ff', { raw: '0x00ff' }],
    ['0xzz', '0xzz'],
    ['안녕', '안녕'],
  ] as const)('%s is signed as what it spells', async (message, read) => {
    const signature = await signPersonalMessage(context, ME, message)
    expect(await recoverMessageAddress({ message: read, signature })).toBe(mine)
  })

  test.each([
    ['0xabc', 'Refusing to sign: odd-length hex is not a valid message.'],
    [7, 'Refusing to sign: a personal_sign message must be text or 0x-hex.'],
  ])('%s is refused', async (message, refusal) => {
    // The cast gets the number 7 past the type checker, as the refusal has to happen at run time.
    await expect(signPersonalMessage(context, ME, message as string)).rejects.toThrow(refusal)
  })
})

const field = (name: string, type = 'address') => ({ name, type })
/**
 * The harmless base of the tests below. It shows that a type called `Delegation` is not refused
 * for its name alone; each refused case adds one suspicious trait to it.
 */
const vote = {
  domain: { name: 'Votes', chainId: 143, verifyingContract: FRIEND },
  types: { Delegation: [field('delegate'), field('salt', 'uint256')] },
  primaryType: 'Delegation',
  message: { delegate: FRIEND, salt: '1' },
}

describe('typed data', () => {
  test('of a website is signed', async () => {
    const signature = await signTypedData(context, ME, JSON.stringify(vote))
    expect(await recoverTypedDataAddress({ ...vote, signature } as never)).toBe(mine)
  })

  // An array instead of an object, an object without a primary type, and types given as a list.
  test.each([['[]'], ['{"types":{}}'], ['{"types":[],"primaryType":"Vote"}']])('%s is none', async (text) => {
    await expect(signTypedData(context, ME, text)).rejects.toThrow(
      'Refusing to sign: this is not typed data.',
    )
  })

  // The odd capitals and the hyphen are there because the names must be recognised however they
  // are written. A type that is merely listed, such as `grantSession`, is enough for a refusal
  // even though the primary type never refers to it.
  test.each<[string, object]>([
    [
      'is a user operation',
      { ...vote, primaryType: 'UserOPERATION', types: { UserOPERATION: [field('a')] } },
    ],
    ['carries a session grant', { ...vote, types: { ...vote.types, grantSession: [] } }],
    ['carries a caveat', { ...vote, types: { ...vote.types, Caveat: [] } }],
    [
      'delegates with an authority',
      { ...vote, types: { Delegation: [...vote.types.Delegation, field('Authority')] } },
    ],
    ['speaks to a delegation manager', { ...vote, domain: { ...vote.domain, name: 'Delegation-Manager' } }],
    [
      'speaks to another account of the wallet',
      { ...vote, domain: { ...vote.domain, verifyingContract: other } },
    ],
    ["speaks to an agent's vault", { ...vote, domain: { ...vote.domain, verifyingContract: vault } }],
  ])('that %s is refused', async (_, data) => {
    await expect(signTypedData(context, ME, JSON.stringify(data))).rejects.toThrow(
      'would give whoever asked control of your account',
    )
  })
})

// EIP-712 hashes a type as text, "Name(type name,type name)", followed by the types it refers to.
// A field name that contains commas or brackets can therefore spell out further fields, or a whole
// second type.
test('a refused type is not signed under names that spell it out', async () => {
  const salt = keccak256('0x01')
  const delegation = {
    ...vote,
    types: {
      Delegation: [
        field('delegate'),
        field('authority', 'bytes32'),
        field('caveats', 'Caveat[]'),
        field('salt', 'bytes32'),
      ],
      Caveat: [field('enforcer'), field('terms', 'bytes')],
    },
    message: { delegate: FRIEND, authority: salt, caveats: [], salt },
  }
  // Put after their types, these read "bytes32 authority,Caveat[] caveats", "bytes32
  // salt)Caveat(address enforcer" and "bytes terms", which joined by commas is exactly the text of
  // the real delegation.
  const names = ['authority,Caveat[] caveats', 'salt)Caveat(address enforcer', 'terms'] as const
  // The values match word for word too. An empty list is encoded as the hash of no bytes, which is
  // `keccak256('0x')`, and the last field's bytes 0x01 are encoded as their hash, which is `salt`.
  const disguised = {
    ...vote,
    types: {
      Delegation: [
        field('delegate'),
        field(names[0], 'bytes32'),
        field(names[1], 'bytes32'),
        field(names[2], 'bytes'),
      ],
    },
    message: { delegate: FRIEND, [names[0]]: salt, [names[1]]: keccak256('0x'), [names[2]]: '0x01' },
  }
  // Whoever signs one has signed the other.
  expect(hashTypedData(disguised as never)).toBe(hashTypedData(delegation as never))
  await expect(signTypedData(context, ME, JSON.stringify(disguised))).rejects.toThrow(
    'Refusing to sign: the names in this typed data are malformed.',
  )
})

/**
 * The second type differs from the first only in its capital, to show that the primary type is
 * compared exactly.
 */
const enrol = {
  domain: { name: 'ZelvarPasskeyAccount', version: '1', chainId: 143, verifyingContract: mine },
  types: { Enrol: [field('key', 'bytes32')], enrol: [field('key', 'bytes32')] },
  primaryType: 'Enrol',
  message: { key: `0x${'11'.repeat(32)}` },
}

test('the account signs operations on itself, and only the two kinds', async () => {
  const signature = await signAccountOperation(context, ME, JSON.stringify(enrol))
  expect(await recoverTypedDataAddress({ ...enrol, signature } as never)).toBe(mine)
  // `other` is an account of the same wallet, and even that is refused.
  const elsewhere = { ...enrol, domain: { ...enrol.domain, verifyingContract: other } }
  await expect(signAccountOperation(context, ME, JSON.stringify(elsewhere))).rejects.toThrow(
    'Refusing to sign: the operation is not bound to this account.',
  )
  await expect(
    signAccountOperation(context, ME, JSON.stringify({ ...enrol, primaryType: 'enrol' })),
  ).rejects.toThrow('Refusing to sign: not an operation ZELVAR signs for its own account.')
})

// The message would be fine for an EVM account; it is the kind of account that is refused.
test('an account of Solana alone signs nothing here', async () => {
  const solana = { id: 's', name: 'Imported 1', kind: 'solana', secret: '5'.repeat(43) } as const
  await expect(signPersonalMessage(await testContext([solana]), 'imp:s', 'hello')).rejects.toThrow(
    "This is a Solana-only account — it can't sign EVM transactions",
  )
})

const NOBODY = '0x0000000000000000000000000000000000000000'

test('an account is delegated to no stranger', async () => {
  // Delegating to the zero address is how EIP-7702 takes a delegation back, so this one has to
  // stay possible.
  const { r, s, yParity } = await signAuthorization(context, ME, NOBODY, 143, 0)
  const authorization = { address: NOBODY, chainId: 143, nonce: 0 } as const
  // The address, chain and nonce are all part of what is signed, so a change to any of them would
  // recover someone else.
  expect(await recoverAuthorizationAddress({ authorization, signature: { r, s, yParity } })).toBe(mine)
  await expect(signAuthorization(context, ME, FRIEND, 143, 0)).rejects.toThrow('unrecognised contract')
  // In EIP-7702 chain id 0 makes an authorization valid on every chain.
  await expect(signAuthorization(context, ME, NOBODY, 0, 0)).rejects.toThrow('Bad chain id')
  await expect(signAuthorization(context, ME, NOBODY, 143, -1)).rejects.toThrow('Bad nonce')
})
