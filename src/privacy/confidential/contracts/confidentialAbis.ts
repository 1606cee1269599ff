import { parseAbi } from 'viem'

export const registryV1Abi = parseAbi([
  'function register(uint256 x, uint256 y)',
  'function keyOf(address account) view returns (uint256 x, uint256 y)',
  'function wrappers(address token) view returns (address)',
  'function create(address token) returns (address)',
])

export const registryV2Abi = parseAbi([
  'function register(uint256 tag, bytes kemKey)',
  'function keyOf(address account) view returns (uint256 tag, bytes kemKey)',
  'function wrappers(address token) view returns (address)',
  'function create(address token) returns (address)',
])

export const registryV3Abi = [
  ...registryV2Abi,
  ...parseAbi([
    'function registerBearer(uint256 tag, bytes kemKey, address token, uint256 floor) returns (address account)',
    'function accountOf(address account) view returns (uint256 tag, address bearerToken, uint256 bearerFloor)',
  ]),
] as const

const ACCOUNT = 'struct Account { uint256 commit; uint256 selfCt; uint64 nonce; uint64 head; uint64 tail; }'
const DEPOSITS = [
  'function deposit(address to, uint256 amount) returns (uint64)',
  'function depositNative(address to) payable returns (uint64)',
] as const
const QUEUE = [
  'struct Pending { uint256 kindAndValue; uint64 blockNumber; }',
  'function pending(address who, uint64 from, uint64 limit) view returns (Pending[])',
  'event Noted(address indexed from, address indexed to, uint64 indexed index, bytes ciphertext)',
] as const

export const wrapperV1Abi = parseAbi([
  ACCOUNT,
  'struct Pending { uint256 kindAndValue; uint256 ephX; uint256 ct0; uint256 ct1; }',
  'struct Update { uint256 newCommit; uint256 newSelfCt; uint8 take; address to; uint256 noteCommit; uint256 ephX; uint256 ct0; uint256 ct1; uint256 withdrawAmount; address withdrawTo; bool asNative; }',
  'function account(address who) view returns (Account)',
  'function pending(address who, uint64 from, uint64 limit) view returns (Pending[])',
  ...DEPOSITS,
  'function update(Update u, bytes proof)',
])

export const wrapperV2Abi = parseAbi([
  ACCOUNT,
  ...QUEUE,
  'struct Update { uint256 newCommit; uint256 newSelfCt; uint8 take; address to; uint256 noteCommit; bytes noteCiphertext; uint256 withdrawAmount; address withdrawTo; bool asNative; }',
  'function account(address who) view returns (Account)',
  ...DEPOSITS,
  'function update(Update u, bytes proof)',
])

/** Anybody may send an update: the proof says whose it is. */
export const wrapperV3Abi = parseAbi([
  ACCOUNT,
  ...QUEUE,
  'struct Update { uint256 newCommit; uint256 newSelfCt; uint8 take; uint8 skipMask; address to; uint256 noteCommit; bytes noteCiphertext; uint256 withdrawAmount; address withdrawTo; bool asNative; uint64 deadline; }',
  'function account(address who) view returns (Account)',
  ...DEPOSITS,
  'function update(address holder, Update u, bytes proof)',
  'function minDeposit(address account) view returns (uint256)',
])
