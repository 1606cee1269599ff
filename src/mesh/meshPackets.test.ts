/*
 * Pins down the bytes of a mesh packet and the checks it meets on its way. The tests follow a
 * packet from encoding and decoding to validateTxPacket, which reads the signed transaction in the
 * body, and then through the two ways it travels: as a code in text and as chunks over a link.
 * Refusals are matched by the error's code, so a rejection for another reason fails the test. Time
 * is passed in as a number, never read from the clock.
 */
import { keccak256, serializeTransaction } from 'viem'
import { expect, test } from 'vitest'

import { appOrigin } from '#config/deployment/profile.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { LinkReassembler, splitForLink } from './core/linkChunks.ts'
import { buildReceiptPacket, decodeMeshPacket, encodeMeshPacket, ownTxPacket } from './core/meshPacket.ts'
import { validateTxPacket } from './core/validateTxPacket.ts'
import { decodeMeshCode, extractMeshCode } from './meshCode.ts'
import { MIRA, payer, signedTx } from './testing/signedTx.ts'

const NOW = 1_700_000_000
const refusal = (code: string) => expect.objectContaining({ name: 'MeshError', code })

test('packets and receipts have their fixed bytes', () => {
  const packet = { kind: 1, hops: 6, expiry: NOW, chainId: 143, body: Uint8Array.of(0xab, 0xcd) } as const
  // The header takes 15 bytes: 5a4d magic, 01 version, 01 kind, 06 hops, 6553f100 expiry in
  // seconds, 0000008f chain 143 and 0002 body length.
  expect(bytesToHex(encodeMeshPacket(packet))).toBe('5a4d0101066553f1000000008f0002abcd')
  expect(decodeMeshPacket(encodeMeshPacket(packet))).toEqual(packet)
  const receipt = buildReceiptPacket(
    { txHash: `0x${'11'.repeat(32)}`, status: 2, block: 100n, at: NOW },
    143,
    NOW,
  )
  // 32 bytes of hash, 1 of status, 8 of block (0x64 is 100) and 4 of time make 45.
  expect(bytesToHex(receipt.body)).toBe(`${'11'.repeat(32)}0200000000000000646553f100`)
})

// The size rows lie just outside the limits: 0x2c announces 44 bytes for a receipt of 45, and
// 0x601 announces 1537 for a transaction. The length row announces one byte but carries two.
test.each([
  ['short', '5a4d0101066553f1000000008f0000'],
  ['magic', '5a4e0101066553f1000000008f0001ab'],
  ['version', '5a4d0201066553f1000000008f0001ab'],
  ['kind', '5a4d0103066553f1000000008f0001ab'],
  ['hops', '5a4d0101096553f1000000008f0001ab'],
  ['length', '5a4d0101066553f1000000008f0001abcd'],
  ['size', `5a4d0102066553f1000000008f002c${'00'.repeat(44)}`],
  ['size', `5a4d0101066553f1000000008f0601${'00'.repeat(1537)}`],
  ['chain', '5a4d0101066553f100000000000001ab'],
])('the decoder refuses with "%s"', (code, bytes) => {
  expect(() => decodeMeshPacket(hexToBytes(bytes))).toThrow(refusal(code))
})

test.each([{}, { gasPrice: 10n }, { gasPrice: 10n, accessList: [] }])(
  'each relayed type names its signer and the most it can cost (%#)',
  async (fields) => {
    // Both parities of a signature occur among these.
    for (const signer of [1, 2, 3, 4]) {
      const raw = await signedTx(fields, signer)
      // This is the furthest expiry that passes; one second more is refused in the table below.
      const packet = { ...ownTxPacket(raw, 143, NOW), expiry: NOW + 605_400 }
      const found = { from: payer(signer).address, hash: keccak256(raw), nonce: 0, spendWei: 210_007n }
      expect(validateTxPacket(packet, NOW)).toMatchObject(found)
    }
  },
)

const unsigned = { chainId: 143, to: MIRA, gas: 21_000n, maxFeePerGas: 1n } as const
test.each([
  ['expired', signedTx(), { expiry: NOW }],
  ['expiry', signedTx(), { expiry: NOW + 605_401 }],
  ['chain', signedTx({ chainId: 1 }), { chainId: 1 }],
  ['chain', signedTx({ chainId: 1 }), {}],
  ['chain', signedTx({ chainId: undefined, gasPrice: 1n }), {}],
  ['tx', '0x02ff', {}],
  ['type', signedTx({ authorizationList: [] }), {}],
  ['unsigned', serializeTransaction(unsigned), {}],
  ['create', signedTx({ to: undefined }), {}],
  ['gas', signedTx({ gas: 3_000_001n }), {}],
  ['signature', serializeTransaction(unsigned, { r: `0x${'ff'.repeat(32)}`, s: '0x01', yParity: 0 }), {}],
] as const)('the relay check refuses with "%s" (%#)', async (code, raw, header) => {
  // The row's header fields go over a packet made for chain 143, so header and transaction can
  // disagree. The packet is built outside expect: even 0x02ff has to get that far and be refused
  // by the check itself.
  const packet = { ...ownTxPacket(await raw, 143, NOW), ...header }
  expect(() => validateTxPacket(packet, NOW)).toThrow(refusal(code))
})

test.each([
  ['  ZELVARMESH1:a-_9 ', 'a-_9'],
  ['https://any.example/?mesh=abc', 'abc'],
  ['https://any.example/path?x=1&mesh=abc#top', 'abc'],
  [`${appOrigin}/?mesh=abc`, 'abc'],
  ['http://any.example/?mesh=abc', undefined],
  ['https://any.example/?mesh=abc=', undefined],
  ['https://any.example/?nomesh=abc', undefined],
  ['ZELVARMESH1:', undefined],
])('the code in "%s" is %s', (text, code) => {
  expect(extractMeshCode(text)).toBe(code)
})

test('a code is base64url whose leftover bits mean nothing', () => {
  // Q is 010000 and R is 010001: the first eight bits give 0x41, and the remaining 0001 is
  // ignored.
  expect(decodeMeshCode('QR')).toEqual(Uint8Array.of(0x41))
  for (const code of ['A', 'Q+', 'QQ==']) expect(() => decodeMeshCode(code)).toThrow(refusal('text'))
})

test('chunks come together in any order, within the limits of a peer and of time', () => {
  const packet = Uint8Array.from({ length: 60 }, (_, at) => at)
  const link = new LinkReassembler()
  const send = (id: number, indexes: number[], atMs = 0, peer = 'a') =>
    indexes.map((at) => link.push(peer, splitForLink(packet, id, 10)[at] ?? new Uint8Array(), atMs)).at(-1)
  // Each chunk spends 3 bytes on its header, so 17 + 17 + 17 + 9 bytes of payload make up the 60.
  // A write limit of 10 still gives chunks of 20.
  expect(splitForLink(packet, 257, 10).map(({ length }) => length)).toEqual([20, 20, 20, 12])
  expect(send(0, [3, 1, 1, 0, 2])).toEqual(packet)
  // Four unfinished packets are all that one peer may have open: the fifth fails even with all its
  // chunks, while peer b has room of its own.
  for (const id of [1, 2, 3, 4]) send(id, [0])
  expect(send(5, [0, 1, 2, 3])).toBeUndefined()
  expect(send(5, [0, 1, 2, 3], 0, 'b')).toEqual(packet)
  expect(send(1, [1, 2, 3], 30_000)).toEqual(packet)
  // Packet 2 was begun at 0, and 30,000 ms is the last moment at which it could be completed.
  expect(send(2, [1, 2, 3], 30_001)).toBeUndefined()
  expect(
    splitForLink(new Uint8Array(1552), 9, 500)
      .map((chunk) => link.push('c', chunk, 0))
      .at(-1),
  ).toBeUndefined()
})
