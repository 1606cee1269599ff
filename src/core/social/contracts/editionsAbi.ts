import { parseAbi } from 'viem'

/** Sells copies of a post at a fixed price, as ERC-1155 tokens. */
export const EDITIONS_ABI = parseAbi([
  'struct Edition { address author; uint32 supply; uint32 minted; uint16 royaltyBps; bool closed; uint64 closesAt; uint64 openedAt; uint128 price; }',
  'function open(bytes32 root, uint32 supply, uint128 price, uint64 closesAt, uint16 royaltyBps) returns (bytes32 id)',
  'function mint(bytes32 id, uint32 amount, address to) payable',
  'function close(bytes32 id)',
  'function withdraw() returns (uint256 amount)',
  'function safeTransferFrom(address from, address to, uint256 id, uint256 amount, bytes data)',
  'function editionOf(bytes32 id) view returns (Edition)',
  'function mintable(bytes32 id) view returns (bool)',
  'function owed(address author) view returns (uint256)',
  'function total() view returns (uint256)',
  'function countOf(address author) view returns (uint256)',
  'function page(uint256 from, uint256 limit) view returns (bytes32[] ids, Edition[] editions)',
  'function pageOf(address author, uint256 from, uint256 limit) view returns (bytes32[] ids, Edition[] editions)',
  'function balanceOf(address owner, uint256 id) view returns (uint256)',
  'function balanceOfBatch(address[] owners, uint256[] ids) view returns (uint256[])',
  'function uri(uint256 id) view returns (string)',
  'function INSCRIBE() view returns (address)',
  'event Opened(bytes32 indexed id, address indexed author, uint32 supply, uint128 price, uint64 closesAt, uint16 royaltyBps)',
  'event Minted(bytes32 indexed id, address indexed payer, address indexed to, uint32 amount, uint256 paid)',
  'event Closed(bytes32 indexed id, address indexed author)',
  'event Withdrawn(address indexed author, uint256 amount)',
])
