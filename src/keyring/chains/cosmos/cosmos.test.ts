/*
 * Checks the Cosmos signers in two ways. The payment and contract call tests build the same
 * transaction with CosmJS from the same phrase and compare the encoded strings, while the others
 * decode the result with `read`, which verifies the signature before it hands back the parts. The
 * last group feeds changed requests to the signers and demands that what was signed still shows
 * the values of the request. One context, built once at the top, serves all tests, and `send` and
 * `call` are the requests they start from, copied with a spread where a test needs other values.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { makeCosmoshubPath } from '@cosmjs/amino'
import { DirectSecp256k1HdWallet, Registry, makeAuthInfoBytes, makeSignBytes } from '@cosmjs/proto-signing'
import { PubKey } from 'cosmjs-types/cosmos/crypto/secp256k1/keys'
import { AuthInfo, TxBody, TxRaw } from 'cosmjs-types/cosmos/tx/v1beta1/tx'
import { MsgExecuteContract } from 'cosmjs-types/cosmwasm/wasm/v1/tx'
import { describe, expect, test } from 'vitest'

import { cosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { CosmosContractCall, CosmosSend } from '#keyring/core/signRequests.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'

import { signCosmosExecute, signCosmosTx } from './signCosmos.ts'

/**
 * The imported key is there for the refusal test, which names it as `imp:k1`. The other tests sign
 * with `ME`.
 */
const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
/**
 * Position 1 in the account list has to be the account that `ME` names, since its addresses are
 * the expected senders.
 */
const addresses = context.accounts()[1]?.cosmosAddresses ?? {}
/**
 * The registry knows the bank messages by default, but a contract call has to be registered before
 * it can be encoded or decoded.
 */
const registry = new Registry()
const EXECUTE = '/cosmwasm.wasm.v1.MsgExecuteContract'
registry.register(EXECUTE, MsgExecuteContract)

/**
 * The values reach past the simplest encodings: sequence 129 takes two bytes as a protobuf varint
 * (0x81 0x01), and the é of the memo takes two bytes in UTF-8, so a length counted in characters
 * would give other bytes.
 */
const send: CosmosSend = {
  toAddress: 'osmo19rl4cm2hmr8afy4kldpxz3fka4jguq0a5m7df8',
  amount: 1_500_000n,
  accountNumber: 300_000n,
  sequence: 129n,
  gasLimit: 120_000n,
  feeAmount: 3_000n,
  memo: 'rent é',
}
/**
 * The two coins are not in alphabetical order, so a signer that sorted them would differ from the
 * library's transaction. The message holds a character of two bytes, as the memo above does.
 */
const call: CosmosContractCall = {
  contract: 'osmo1qg5ega6dykkxc307y25pecuufrjkxkaggkkxh7nad0vhyhtuhw3sqaa3c5',
  msgJson: '{"swap":{"to":"é"}}',
  funds: [
    { denom: 'uosmo', amount: 5n },
    { denom: 'ibc/27394FB0', amount: 7n },
  ],
  accountNumber: 300_000n,
  sequence: 1n,
  gasLimit: 900_000n,
  feeAmount: 22_500n,
}

/**
 * Cosmos coins carry their amount as decimal text, so 1_500_000n becomes '1500000'.
 */
const coin = ({ denom, amount }: { denom: string; amount: bigint }) => ({ denom, amount: String(amount) })
/**
 * The expected payment takes its sender from the account and its denomination from the chain,
 * because the request names neither.
 */
const sendMessage = (chainId: string, { toAddress, amount }: CosmosSend) => ({
  typeUrl: '/cosmos.bank.v1beta1.MsgSend',
  value: {
    fromAddress: addresses[chainId],
    toAddress,
    amount: [coin({ denom: cosmosChain(chainId).denom, amount })],
  },
})

/** The same transaction, written and signed by the chains' own library. */
async function theirs(
  chainId: string,
  message: { typeUrl: string; value: object },
  { memo = '', sequence, gasLimit, feeAmount, accountNumber }: Omit<CosmosSend, 'toAddress' | 'amount'>,
): Promise<string> {
  const { hrp, denom, chainId: network } = cosmosChain(chainId)
  // Index 1 matches the account of `ME`. With another index the library would sign with another
  // key, and every comparison would fail.
  const hdPaths = [makeCosmoshubPath(1)]
  const wallet = await DirectSecp256k1HdWallet.fromMnemonic(TEST_PHRASE, { prefix: hrp, hdPaths })
  const [account] = await wallet.getAccounts()
  if (!account) throw new Error('No account')
  const bodyBytes = registry.encodeTxBody({ messages: [message], memo })
  const pubkey = {
    typeUrl: '/cosmos.crypto.secp256k1.PubKey',
    value: PubKey.encode({ key: account.pubkey }).finish(),
  }
  // The two undefined arguments are the fee granter and the fee payer. Without them the signer
  // pays the fee itself.
  const authInfoBytes = makeAuthInfoBytes(
    [{ pubkey, sequence }],
    [coin({ denom, amount: feeAmount })],
    Number(gasLimit),
    undefined,
    undefined,
  )
  const document = { bodyBytes, authInfoBytes, chainId: network, accountNumber }
  // Both sides derive the nonce from the key and the hash instead of drawing it at random, so
  // equal documents give equal signatures and whole transactions can be compared as text.
  const { signature } = await wallet.signDirect(account.address, document)
  const signatures = [base64ToBytes(signature.signature)]
  return bytesToBase64(TxRaw.encode({ bodyBytes, authInfoBytes, signatures }).finish())
}

describe("a transaction is the one that the chains' own library signs", () => {
  test.each(['cosmoshub', 'osmosis', 'celestia', 'dydx'])('a payment on %s', async (chain) => {
    expect(await signCosmosTx(context, ME, chain, send)).toBe(
      await theirs(chain, sendMessage(chain, send), send),
    )
  })

  test('a payment without a memo', async () => {
    // Protobuf leaves out a field that holds its default, so an empty memo must add no bytes at
    // all.
    const silent = { ...send, memo: '' }
    expect(await signCosmosTx(context, ME, 'osmosis', silent)).toBe(
      await theirs('osmosis', sendMessage('osmosis', silent), silent),
    )
  })

  test('a contract call', async () => {
    const { contract, msgJson, funds } = call
    // The contract message travels as raw UTF-8 bytes of the JSON text. Parsing and printing it
    // again could change what is signed.
    const value = {
      sender: addresses['osmosis'],
      contract,
      msg: utf8ToBytes(msgJson),
      funds: funds.map(coin),
    }
    expect(await signCosmosExecute(context, ME, 'osmosis', call)).toBe(
      await theirs('osmosis', { typeUrl: EXECUTE, value }, call),
    )
  })
})

/** The parts of a signed transaction, whose signature is checked the way a node does it. */
function read(chainId: string, signed: string, accountNumber: bigint) {
  // Body and auth info stay in their encoded form, because the signature covers exactly these
  // bytes and a fresh encoding might differ from them.
  const { bodyBytes, authInfoBytes, signatures } = TxRaw.decode(base64ToBytes(signed))
  const { chainId: network, curve } = cosmosChain(chainId)
  // The account number and the network name are not part of the transaction. They come from the
  // caller and the chain table, so a signature made for another account number or network fails
  // here.
  const document = makeSignBytes({ bodyBytes, authInfoBytes, chainId: network, accountNumber })
  const { signerInfos, fee } = AuthInfo.decode(authInfoBytes)
  const [signer] = signerInfos
  const { key } = PubKey.decode(signer?.publicKey?.value ?? new Uint8Array())
  // The curve name decides the hash. For `eth_secp256k1` the document is hashed with Keccak here
  // and `prehash: false` keeps the library from hashing again; otherwise the library applies
  // SHA-256 itself. If the signature is missing, the 33-byte key stands in for it and can't pass
  // as a signature of 64 bytes.
  const isSigned =
    curve === 'eth_secp256k1'
      ? secp256k1.verify(signatures[0] ?? key, keccak_256(document), key, { prehash: false })
      : secp256k1.verify(signatures[0] ?? key, document, key)
  expect(isSigned).toBe(true)
  const { messages, memo } = TxBody.decode(bodyBytes)
  return {
    keyType: signer?.publicKey?.typeUrl,
    messages: messages.map((message) => ({
      typeUrl: message.typeUrl,
      value: registry.decode(message) as object,
    })),
    memo,
    sequence: signer?.sequence,
    gasLimit: fee?.gasLimit,
    fee: fee?.amount,
  }
}

// This chain is checked through `read`, which takes the Keccak branch for it, and not against the
// CosmJS wallet, whose signatures are over SHA-256.
test('Injective has keys and hashes of its own', async () => {
  const signed = await signCosmosTx(context, ME, 'injective', send)
  expect(read('injective', signed, send.accountNumber)).toMatchObject({
    keyType: '/injective.crypto.v1beta1.ethsecp256k1.PubKey',
    messages: [sendMessage('injective', send)],
  })
})

// Zero is a valid account number and sequence, though protobuf omits both from the encoding. Code
// that took 0n for a missing value would fail here.
test('the first transaction of the first account of a chain is signed', async () => {
  const first = { ...send, accountNumber: 0n, sequence: 0n }
  expect(read('osmosis', await signCosmosTx(context, ME, 'osmosis', first), 0n).sequence).toBe(0n)
})

// The first case pairs an imported key with a chain that is unknown too, and expects the message
// about the key: the account is refused before the chain is looked up.
test.each([
  [
    'of an imported key, whatever the chain',
    'imp:k1',
    'juno',
    "Imported-key accounts can't hold Cosmos assets",
  ],
  ['on another chain', ME, 'juno', 'Unknown Cosmos chain: juno'],
])('a payment %s is refused', async (_, accountId, chain, refusal) => {
  await expect(signCosmosTx(context, accountId, chain, send)).rejects.toThrow(refusal)
})

describe('whatever changes in a request, nothing else is signed than it shows', () => {
  // The parts that payments and contract calls have in common, in the form in which `read` returns
  // them. A contract call has no memo, so the default stands for it.
  const shown = ({ memo = '', sequence, gasLimit, feeAmount }: Omit<CosmosSend, 'toAddress' | 'amount'>) => ({
    memo,
    sequence,
    gasLimit,
    fee: [coin({ denom: 'uosmo', amount: feeAmount })],
  })

  const pay = async (request: CosmosSend) => signCosmosTx(context, ME, 'osmosis', request)
  const execute = async (request: CosmosContractCall) => signCosmosExecute(context, ME, 'osmosis', request)

  test('for a payment', async () => {
    let signed = 0
    for (const request of mutations(send)) {
      // A changed request may be refused, and then there is nothing to compare. Only those that
      // were signed have to match.
      const transaction = await pay(request).catch(() => undefined)
      if (!transaction) continue
      signed++
      expect(read('osmosis', transaction, request.accountNumber)).toEqual({
        keyType: '/cosmos.crypto.secp256k1.PubKey',
        messages: [sendMessage('osmosis', request)],
        ...shown(request),
      })
    }
    // Without this count the test would also pass if every changed request were refused.
    expect(signed).toBeGreaterThan(10)
  })

  test('for a contract call', async () => {
    let signed = 0
    for (const request of mutations(call)) {
      const transaction = await execute(request).catch(() => undefined)
      if (!transaction) continue
      signed++
      const { messages, ...rest } = read('osmosis', transaction, request.accountNumber)
      const value = messages[0]?.value as MsgExecuteContract
      // The message bytes are turned back into text so that they compare with the JSON of the
      // request, character by character.
      expect({ ...value, msg: bytesToUtf8(value.msg) }).toEqual({
        sender: addresses['osmosis'],
        contract: request.contract,
        msg: request.msgJson,
        funds: request.funds.map(coin),
      })
      // `rest` also holds the key type, which `shown` doesn't list, so this match is a partial
      // one.
      expect(rest).toMatchObject(shown(request))
    }
    expect(signed).toBeGreaterThan(10)
  })
})
