/*
 * Builds an ABI that holds just the venue's custom errors, so that viem can turn revert data into
 * an error name. Most take no parameters and are kept as a plain word list, and the few with
 * parameters are written out as signatures.
 */
import { type Abi, parseAbi } from 'viem'

/**
 * Names are separated by any whitespace, so line breaks carry no meaning. Each must be spelled
 * exactly as in the contract, because an error is recognised by the hash of its signature, such as
 * `ZeroAmount()`. One that has parameters doesn't belong here: it would hash differently and not
 * be recognised.
 */
const WITHOUT_PARAMETERS = `
  AccountNotFound AlreadyInitialized AssetNotEnabled BuilderApprovalExpired BuilderApprovalNotFound
  BuilderFeeTooHigh BuilderReferralNotFound BuilderReferralNotImproved BuilderReferralTierMismatch
  CannotAuthorizeOwner InexactAssetTransfer InsufficientBalance InvalidAuthority InvalidBuilder
  InvalidCollateral InvalidExpireTime InvalidInitialization InvalidMarketConfig InvalidSignature
  InvalidWithdrawalConfig InvalidWithdrawalNonce InvalidWithdrawalRecipient MarketFeeError
  NativeAssetMismatch NewOwnerIsZeroAddress NoHandoverRequest NotInitializing OnlySpotRouter
  OnlyVerifiedSpotOrderBook ProtocolPaused Reentrancy RootAccountRequired SameAccount SameRootRequired
  SpotFeesExceedProceeds SpotTokenNotEnabled SubaccountLimitReached Unauthorized UnauthorizedCallContext
  UpgradeFailed WithdrawalLimiterAlreadyBound WithdrawalNotConfigured WithdrawalsFrozen ZeroAddress
  ZeroAmount Create2EmptyBytecode FailedDeployment ImplementationNotChanged InvalidImplementation
  InvalidOwner MarketNotFound MarketStateError SpotTokenNotWhitelisted DuplicatePackedReplaceSlot
  InsufficientLiquidity InvalidPackedReplaceOp InvalidPostFillAction InvalidPostFillQuote
  InvalidPostFillReplacementSlot InvalidPostFillReplacementWord InvalidPostFillReplenishWord
  InvalidReserveBatch MarketSizeError OrderAlreadyFilledOrCancelled OrderSideMismatch OrderSlotOccupied
  OwnershipTransferNotPending PassiveLiquidityCrossesBook PassiveShareRounding PassiveZeroConversion
  PositionNotFound PostFillHookAccessDenied PostOnlyError PriceError SelfTrade SizeError SlippageExceeded
  SpotMatchLifecycleError TickSizeError TransientStorageCollision Uint128Overflow Uint96Overflow
  LengthMismatch DeadlineExpired InvalidOrderIds InvalidSignedDataNonce InvalidTwapSchedule
  NonceTooFarInFuture NonceTooLow OrderIdBindingLengthMismatch StaleAuthorizationEpoch TriggerNonceUsed
  TriggerNotActive TwapExpired TwapNotActive TwapNotDue TwapNotExpired TwapSliceAlreadyExecuted
  UnauthorizedKeeper UnexpectedSlotOrderId UnverifiedSpotMarket InvalidWithdrawalHistory
  InvalidWithdrawalPrice OnlyAccountCore WithdrawalFlowStarted WithdrawalLimitExceeded
  WithdrawalValueOverflow`

/**
 * `InsufficientBalance` is there twice on purpose, since the form with two numbers has another
 * selector than the bare one. Trimming comes before the split, as the leading line break would
 * otherwise give an empty name.
 */
export const KURU2_ERRORS: Abi = [
  ...WITHOUT_PARAMETERS.trim()
    .split(/\s+/)
    .map((name) => ({ type: 'error', name, inputs: [] }) as const),
  ...parseAbi([
    'error InsufficientBalance(uint256 balance, uint256 needed)',
    'error OrderIdNotFound(uint64 orderId)',
  ]),
]
