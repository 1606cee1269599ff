// What a stranger, or a relay with signatures of its own making, gets out of the account's contract.

import 'fake-indexeddb/auto'

import { p256 } from '@noble/curves/nist.js'
import { BaseError, concat, ContractFunctionRevertedError, sha256, stringToHex, toHex } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { simulateContract } from 'viem/actions'
import { beforeAll, expect, test } from 'vitest'

import { monadPublicClient } from '#chains/evm/monad.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { contract } from '#world/contracts/compile.ts'

import { encodeAddPasskey, passkeyKeyId } from './core/accountAbi.ts'
import { enrolTypedData, passkeyCallsDigest } from './core/digests.ts'
import { hexToBase64Url, parseP256PublicKey } from './core/webAuthn.ts'
import { executeOnOwnAccount } from './testing/executeOnOwnAccount.ts'
import { passkeyWorld } from './testing/passkeyWorld.ts'

const { newPayer } = passkeyWorld()

const SECRET = new Uint8Array(32).fill(7)
/**
 * `false` asks for the uncompressed point; the parser refuses a compressed one.
 */
const KEY = parseP256PublicKey(p256.getPublicKey(SECRET, false))
/**
 * Swapped coordinates give a second pair with another key id. No test signs with it, so it needs
 * no secret.
 */
const OTHER_KEY = { x: KEY.y, y: KEY.x }
const STRANGER = someone()
const CALLS = [{ to: STRANGER, value: 1n, data: '0x' }] as const
/**
 * In seconds, tens of thousands of years ahead, so a refusal in the tests below can't come from
 * the deadline unless a row changes it.
 */
const LATER = 2n ** 40n

/**
 * One account serves all tests. That works because `judge` merely simulates: no test stores
 * anything, and the nonces stay where `beforeAll` left them.
 */
let owner: Awaited<ReturnType<typeof newPayer>>
beforeAll(async () => {
  owner = await newPayer('5')
  // The call goes to the owner's own address, so the contract sees itself as the sender, which
  // `addPasskey` demands.
  const enrol = { to: owner.address, value: 0n, data: encodeAddPasskey(KEY) }
  orThrow(await executeOnOwnAccount(owner.payer, [enrol], true))
})

/** "ok", or the name of the error. */
const judge = (functionName: string, args: readonly unknown[]) =>
  simulateContract(monadPublicClient(), {
    address: owner.address,
    account: STRANGER,
    abi: contract('passkeyAccount/PasskeyAccountV2').abi,
    functionName,
    args,
  }).then(
    () => 'ok',
    (error: BaseError) =>
      (error.walk((one) => one instanceof ContractFunctionRevertedError) as ContractFunctionRevertedError)
        .data?.errorName,
  )

// The arguments are plausible ones, such as the id of the key that is enrolled, so that the sender
// is what gets refused.
test.each<[string, unknown[]]>([
  ['execute', [CALLS]],
  ['addPasskey', [OTHER_KEY.x, OTHER_KEY.y]],
  ['removePasskey', [passkeyKeyId(KEY)]],
  ['invalidateNonces', []],
  ['revokeSession', [STRANGER]],
])('only the account calls %s', async (name, args) => {
  expect(await judge(name, args)).toBe('NotSelf')
})

/**
 * The baseline for the table below, whose rows change one field at a time, so that a verdict is
 * owed to that field. Flags `0x05` are user present (1) plus user verified (4). `account` is
 * undefined because the owner doesn't exist until `beforeAll` has run.
 */
const SOUND = {
  type: 'webauthn.get',
  flags: '0x05' as Hex,
  account: undefined as Hex | undefined,
  chainId: 143,
  nonce: 0n,
  deadline: LATER,
  secret: SECRET,
  highS: false,
}

// The row with deadline 1 signs that deadline as well as sending it, so its signature matches and
// the verdict is `Expired`. The twin replaces s by n - s, which plain ECDSA would accept too;
// refusing it leaves one valid form of a signature.
test.each<[string, Partial<typeof SOUND>, string]>([
  ['that is sound', {}, 'ok'],
  ['without the person’s verification', { flags: '0x01' }, 'BadSignature'],
  ['of a registration', { type: 'webauthn.create' }, 'BadSignature'],
  ['for another account of the same passkey', { account: STRANGER }, 'BadSignature'],
  ['for another network', { chainId: 1 }, 'BadSignature'],
  ['for a later nonce', { nonce: 1n }, 'BadSignature'],
  ['past its deadline', { deadline: 1n }, 'Expired'],
  ['by another key', { secret: new Uint8Array(32).fill(8) }, 'BadSignature'],
  ['with the twin of its signature', { highS: true }, 'BadSignature'],
])('an assertion %s', async (_, change, verdict) => {
  const {
    type,
    flags,
    account = owner.address,
    chainId,
    nonce,
    deadline,
    secret,
    highS,
  } = { ...SOUND, ...change }
  // Of these inputs the contract receives the calls and the deadline. It supplies nonce, account
  // and network itself, so a wrong one here yields a challenge that it won't rebuild.
  const challenge = hexToBase64Url(
    passkeyCallsDigest(CALLS, nonce, account, { version: 2, deadline }, chainId),
  )
  const clientDataJSON = JSON.stringify({ type, challenge })
  // 32 bytes of hash, one of flags and four of counter: the 37 bytes of authenticator data without
  // extensions.
  const authenticatorData = concat([sha256('0x'), flags, '0x00000000'])
  const signed = concat([authenticatorData, sha256(stringToHex(clientDataJSON))])
  const { r, s } = p256.Signature.fromBytes(p256.sign(hexToBytes(signed), secret))
  // The indexes point at the opening quotes of the two members. In
  // `{"type":"webauthn.get","challenge":…` they are 1 and 23; for `webauthn.create` the second
  // moves to 26.
  const auth = {
    authenticatorData,
    clientDataJSON,
    typeIndex: 1n,
    challengeIndex: BigInt(clientDataJSON.indexOf('"challenge"')),
    r: toHex(r, { size: 32 }),
    s: toHex(highS ? p256.Point.Fn.neg(s) : s, { size: 32 }),
  }
  expect(await judge('executeWithPasskey', [CALLS, passkeyKeyId(KEY), deadline, auth])).toBe(verdict)
})

test('an enrolment needs the account’s own signature, for that very key', async () => {
  // The enrolment nonce is still 0, as the first passkey came in through `addPasskey`.
  const typedData = JSON.stringify(enrolTypedData(owner.address, OTHER_KEY, 0n, LATER))
  const own = await owner.payer.keyring.signAccountOperation(owner.payer.account.id, typedData)
  const foreign = await privateKeyToAccount(generatePrivateKey()).signTypedData(
    JSON.parse(typedData) as never,
  )
  // Varies x and the signature while y and the deadline stay. With `KEY.x` the contract hashes
  // another message than the one signed, so even the owner's signature fails.
  const enrol = (x: Hex, signature: string) => judge('enrolWithSignature', [x, OTHER_KEY.y, LATER, signature])
  expect(
    await Promise.all([
      enrol(OTHER_KEY.x, own),
      enrol(KEY.x, own),
      enrol(OTHER_KEY.x, foreign),
      enrol(OTHER_KEY.x, `0x${'00'.repeat(65)}`),
    ]),
  ).toEqual(['ok', 'BadSignature', 'BadSignature', 'BadSignature'])
})
