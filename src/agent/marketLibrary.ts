// The chains and their markets under one vocabulary, for the agent's read tools. Screens import the files themselves.

import { DEFAULT_SERVICE_URLS } from '#app/settings/defaultSettings.ts'
import { UTXO_COINS } from '#chains/utxo/utxoCoins.ts'
import { backendClient } from '#config/backendClient.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { launchpads } from '#config/deployment/launchpads.ts'
import { near } from '#config/deployment/near.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { routes } from '#config/deployment/routes.ts'
import { starknet } from '#config/deployment/starknet.ts'

export { toBigInt } from '#chains/algorand/algodGet.ts'
export {
  ALGORAND_ASA_MIN_BALANCE,
  ALGORAND_BASE_MIN_BALANCE,
  algorandSpendable,
  getAlgorandAccount,
  isOptedIn,
} from '#chains/algorand/algorandAccount.ts'
export {
  ALGORAND_KNOWN_ASSETS,
  ALGORAND_USDC_ID,
  algorandAssetRisk,
  getAlgorandAsset,
  searchAlgorandAssets,
} from '#chains/algorand/algorandAssets.ts'
export {
  algorandExplorerAccount,
  algorandExplorerAsset,
  algorandExplorerTx,
  friendlyAlgodError,
  getAlgorandParams,
  submitAlgorandTxns,
  waitAlgorandConfirmation,
} from '#chains/algorand/algorandClient.ts'
export { getAlgorandActivity } from '#chains/algorand/getAlgorandActivity.ts'
export { getAlgorandHoldings } from '#chains/algorand/getAlgorandHoldings.ts'
export {
  confirmAptosTx,
  encodeAptosSubmission,
  getAptosChainId,
  getAptosGasPrice,
  getAptosSequence,
  simulateAptosTx,
  submitAptosTx,
} from '#chains/aptos/aptosClient.ts'
export { APTOS_OCTAS, getAptosBalance } from '#chains/aptos/aptosReads.ts'
export { buildAptosTransfer } from '#chains/aptos/aptosSend.ts'
export { searchChains } from '#chains/chainDirectory.ts'
export { broadcastCosmosTx, confirmCosmosTx, getCosmosAccount } from '#chains/cosmos/cosmosClient.ts'
export { getCosmosBalance } from '#chains/cosmos/cosmosReads.ts'
export { UnconfirmedBroadcastError as NearOutcomeUnknown } from '#chains/errors.ts'
export { getMidnightBalance } from '#chains/midnight/getMidnightBalance.ts'
export { getMoneroBalance } from '#chains/monero/getMoneroBalance.ts'
export { getNearStakingPools } from '#chains/near/fastNear.ts'
export { getNearReservePrice } from '#chains/near/getNearReservePrice.ts'
export { getNearValidators } from '#chains/near/getNearValidators.ts'
export {
  getNearAccessKey,
  getNearAccessKeyList,
  getNearBalance,
  nearAccountExists,
} from '#chains/near/nearAccountReads.ts'
export {
  NearRpcError,
  NearUnknownAccessKey,
  NearUnknownAccount,
  describeNearRpcError,
} from '#chains/near/nearErrors.ts'
export { NEAR_HEDGE_MS, NEAR_READ_TIMEOUT_MS, NEAR_RPCS } from '#chains/near/nearRpc.ts'
export {
  discoverNearTokensStrict,
  getIntentsNep141Holdings,
  getNearIntentsCatalog,
} from '#chains/near/nearTokenDiscovery.ts'
export { getNearFtMetadata, nearTokenMeta } from '#chains/near/nearTokenMeta.ts'
export {
  getNearFtBalance,
  getNearStorageBalance,
  getNearStorageMin,
  getNearTokenHoldingsDetailed,
} from '#chains/near/nearTokenReads.ts'
export { getNearTxStatus, nearExplorerTx } from '#chains/near/nearTxStatus.ts'
export { nearViewCall } from '#chains/near/nearViewCall.ts'
export { broadcastNearTx, isNearOutcomeUnknown, nearTxIdentity } from '#chains/near/signedNearTransaction.ts'
export {
  getQuantusAccount,
  getQuantusBalance,
  isQuantusHighSecurity,
} from '#chains/quantus/quantusAccount.ts'
export { getQuantusSignContext, quantusFee, submitQuantusExtrinsic } from '#chains/quantus/quantusClient.ts'
export { qtcToPlanck, quantusExplorerTx } from '#chains/quantus/quantusSend.ts'
export { pickWorkingRpc, verifyRpc } from '#chains/rpcCheck.ts'
export { estimateStarknetFees } from '#chains/starknet/estimateStarknetFees.ts'
export { getStarknetPrices } from '#chains/starknet/getStarknetPrices.ts'
export { scanStarknetToken } from '#chains/starknet/scanStarknetToken.ts'
export {
  submitStarknetDeployAccount,
  submitStarknetInvoke,
  waitStarknetTx,
} from '#chains/starknet/starknetClient.ts'
export { starknetExplorerContract, starknetExplorerTx } from '#chains/starknet/starknetExplorer.ts'
export {
  getStarknetBalances,
  getStarknetNonce,
  getStarknetTokenBalance,
  isStarknetDeployed,
  starknetCall,
} from '#chains/starknet/starknetReads.ts'
export { STARKNET_RPCS, StarknetRpcError, starknetRpc } from '#chains/starknet/starknetRpc.ts'
export {
  getStarknetToken,
  readStarknetTokenOnChain,
  searchStarknetTokens,
} from '#chains/starknet/starknetTokenLookup.ts'
export { getStellarBalance } from '#chains/stellar/getStellarBalance.ts'
export { getStellarAccountState, submitStellarTx } from '#chains/stellar/stellarClient.ts'
export {
  getSuiAllBalances,
  getSuiBalance,
  getSuiCoinBalance,
  getSuiCoinBalance as getSuiCoinTypeBalance,
  getSuiCoinMetadata,
  getSuiHeldCoinsStrict,
} from '#chains/sui/suiBalances.ts'
export { broadcastSuiTx, dryRunSuiChanges, getSuiCoins, getSuiGasPrice } from '#chains/sui/suiClient.ts'
export {
  getAptosFaBalance,
  getOsmosisDenomBalance,
  getSwapTokenBalancesDetailed,
} from '#chains/swapTokenBalances.ts'
export { getTonBalance, getTonJettonBalance } from '#chains/ton/tonBalances.ts'
export { broadcastTonBoc, confirmTonSeqno, getTonWalletState } from '#chains/ton/tonClient.ts'
export { getTronBalance, getTronTrc20BalancesStrict } from '#chains/tron/tronBalances.ts'
export {
  broadcastTronTx,
  confirmTronTx,
  createTronContractCall,
  createTronTransfer,
  createTronTrc20Transfer,
} from '#chains/tron/tronClient.ts'
export { trxToSun } from '#chains/tron/tronSend.ts'
export { typedAmount as algorandToBaseUnits, typedAmount as toStarknetUnits } from '#chains/typedAmount.ts'
export { broadcastBitcoin, getBitcoinBalance, getBitcoinFeeRate } from '#chains/utxo/esplora.ts'
export { getBitcoinCashBalance, getDogecoinBalance, getLitecoinBalance } from '#chains/utxo/utxoBalances.ts'
export {
  getBitcoinUtxos,
  getLitecoinUtxos,
  getDogecoinUtxos,
  getBitcoinCashUtxos,
  getZcashUtxos,
} from '#chains/utxo/utxoCoins.ts'
export {
  broadcastZcash,
  getZcashChainState,
  getZcashTipHeight,
  getZcashTransparentBalance,
} from '#chains/utxo/zcashClient.ts'
export { getXrpBalance } from '#chains/xrp/getXrpBalance.ts'
export { getXrpAccountState, submitXrpTx } from '#chains/xrp/xrpClient.ts'
export { LWS_APP_KEY } from '#config/deployment/backend.ts'
export { BIN_SCAN_WINDOW, LB_FACTORY } from '#config/deployment/liquidity.ts'
export { classifyAddress, isNearTokenId } from '#core/chains/addressClass.ts'
export {
  isNativeMirrorToken as isNativeMirror,
  withoutNativeMirrors as stripNativeMirrors,
} from '#core/chains/evm/nativeMirrors.ts'
export { MULTICALL3 } from '#core/chains/multicall3.ts'
export { PIPS, dclPoolId, parseDclPoolId } from '#core/chains/near/dclPoolId.ts'
export { isJustHootToken, justHootVersion } from '#core/chains/near/justHootVersion.ts'
export {
  NEAR_FT_TRANSFER_GAS,
  NEAR_MIN_ACCOUNT_YOCTO,
  NEAR_MLDSA_SIGNATURE_GAS,
  NEAR_RESERVE_PRICE_FALLBACK,
  NEAR_TRANSFER_GAS,
  NEAR_YOCTO,
  nearUpfrontYocto,
} from '#core/chains/near/nearCosts.ts'
export { NEAR_TOKENS } from '#core/chains/near/nearTokens.ts'
export { isValidQuantusAddress, quantusAddressToAccountId } from '#core/chains/quantus/quantusAddress.ts'
export {
  planckToQtc,
  QUANTUS_DECIMALS,
  QUANTUS_EXISTENTIAL_DEPOSIT,
  QUANTUS_PLANCK,
} from '#core/chains/quantus/quantusUnits.ts'
export { decodeCairoString } from '#core/chains/starknet/decodeCairoString.ts'
export {
  isValidStarknetAddress,
  looksLikeStarknetAddress,
  normalizeStarknetAddr,
  sameStarknetAddr,
} from '#core/chains/starknet/starknetAddressText.ts'
export { boundsFromEstimate, maxFeeOfBounds } from '#core/chains/starknet/starknetFees.ts'
export { STARKNET_CHAIN_ID, rpcDeployAccount, rpcInvoke } from '#core/chains/starknet/starknetRpcBodies.ts'
export {
  STARKNET_CORE_TOKENS,
  STARKNET_PAY_TOKENS,
  STARKNET_TOKENS,
} from '#core/chains/starknet/starknetTokens.ts'
export { isSuiNative, normalizeSuiId, SUI_COIN_TYPE, SUI_MIST } from '#core/chains/sui/suiCoinType.ts'
export { SWAP_OUTPUT_TOKENS } from '#core/chains/swapOutputTokens.ts'
export { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'
export { LB_FACTORY_ABI, LB_PAIR_ABI } from '#defi/liquidity/book/core/lbAbi.ts'
export { lbPosition, lbPositions, listLbPools } from '#defi/liquidity/book/lbReads.ts'
export {
  DIRECT_MINT_ADVANTAGE_BPS,
  ERC4626_ABI,
  buildDirectDepositTx,
  chooseStakePath,
} from '#defi/staking/core/directDeposit.ts'
export { previewDirectDeposit, readVaultYield } from '#defi/staking/vaultReads.ts'
export { MONAD_APPS, MONAD_APP_CATEGORIES, NEAR_APPS } from '#guard/apps/appDirectory.ts'
export {
  amountText as algorandFromBaseUnits,
  amountText as fromStarknetUnits,
} from '#lib/amounts/baseUnits.ts'
export { parseExactJson as parseJsonBig } from '#lib/encoding/exactJson.ts'
export { cleanTokenText } from '#lib/format/cleanTokenText.ts'
export { afterTax, taxOf } from '#near/swap/core/pips.ts'
export { getAptosActivity } from '#portfolio/activity/explorers/aptosActivity.ts'
export { getBitcoinActivity } from '#portfolio/activity/explorers/bitcoinActivity.ts'
export { getChainActivity } from '#portfolio/activity/explorers/chainActivity.ts'
export { getNearActivity } from '#portfolio/activity/explorers/nearActivity.ts'
export { getStellarActivity } from '#portfolio/activity/explorers/stellarActivity.ts'
export { getTonActivity } from '#portfolio/activity/explorers/tonActivity.ts'
export { getTronActivity } from '#portfolio/activity/explorers/tronActivity.ts'
export { getXrpActivity } from '#portfolio/activity/explorers/xrpActivity.ts'
export { getRecentActivity } from '#portfolio/activity/loadActivity.ts'
export {
  discoverBlockscoutTokens as discoverEvmHoldings,
  discoverEtherscanTokens,
  discoverEvmTokens,
  discoverRoutescanTokens,
  isBlockscoutExplorer as hasBlockscout,
} from '#portfolio/balances/discoverEvmTokens.ts'
export { BUNDLED_TOKENS, tokensForChain } from '#portfolio/core/bundledTokens.ts'
export { MONAD_LSTS, monadLst } from '#portfolio/core/monadLsts.ts'
export { HARD_PEGGED, applyStablecoinFallback } from '#portfolio/core/stablecoins.ts'
export { symbolDisplayName as bundledName } from '#portfolio/core/symbolDisplayName.ts'
export { copiesVerifiedTicker, tokenTrust } from '#portfolio/core/tokenTrust.ts'
export { PUMP_GRADUATION_SOL_FALLBACK, bondingStatus } from '#portfolio/launchpads/core/bondingStatus.ts'
export { nadFunScan, pumpFunScan } from '#portfolio/launchpads/core/curveScans.ts'
export { LAUNCHPADS, launchpadFor } from '#portfolio/launchpads/core/launchpadFor.ts'
export {
  nadFunConcentration,
  nadFunConcentrationFlags,
} from '#portfolio/launchpads/core/nadFunConcentration.ts'
export {
  NADFUN_CONFIG_ABI,
  NADFUN_CONTRACTS,
  NADFUN_CREATE_ABI,
  NADFUN_V1_CURVE_ABI,
  NADFUN_V1_LENS_ABI,
  NADFUN_V1_ROUTER_ABI,
  NADFUN_V2_CURVE_ABI,
  NADFUN_V2_ROUTER_ABI,
} from '#portfolio/launchpads/core/nadFunContracts.ts'
export {
  NADFUN_DECIMALS,
  nadFunIsMonQuoted,
  nadFunLiquidityUsd,
  nadFunMarketCapUsd,
  nadFunPrice,
  nadFunStage,
  nadFunVenueId,
} from '#portfolio/launchpads/core/nadFunToken.ts'
export { pumpCoinFromJupiter, pumpFunPrice } from '#portfolio/launchpads/core/pumpFunCoin.ts'
export { nadFunSearchResult, pumpFunSearchResult } from '#portfolio/launchpads/core/searchResults.ts'
export { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
export { fetchPumpFunCoin } from '#portfolio/launchpads/fetchPumpFunCoin.ts'
export { NADFUN_API, clearNadFunCache } from '#portfolio/launchpads/nadFunApi.ts'
export {
  fetchNadFunCandles,
  fetchNadFunHolders,
  fetchNadFunSwaps,
  nadFunDiscoverRows,
  nadFunFeed,
  searchNadFunTokens,
} from '#portfolio/launchpads/nadFunMarket.ts'
export { quoteNadFun, readNadFunCurve, readNadFunLaunchConfig } from '#portfolio/launchpads/nadFunReads.ts'
export { coinGeckoIdForSymbol } from '#portfolio/market/charts/coinGeckoIdForSymbol.ts'
export {
  getCoinGeckoChart,
  getPriceChart,
  getTokenChart,
  tokenChartSupported,
  tokenChartSupported as chartSupported,
} from '#portfolio/market/charts/priceChart.ts'
export { getCurveTokenStats, getPoolTokenStats, getTokenStats } from '#portfolio/market/charts/tokenStats.ts'
export { getMajorCoinPrices, getMajorCoinChanges, nullMajorPrices } from '#portfolio/market/majorCoins.ts'
export { getMajorTokenData, getMajorTokenPrices } from '#portfolio/market/majorTokens.ts'
export {
  DexScreenerPrices,
  GECKOTERMINAL_MIN_RESERVE_USD,
  GeckoTerminalPrices,
  LayeredPrices,
  defaultPrices,
} from '#portfolio/market/prices.ts'
export { CHAIN_FROM_DEXSCREENER_SLUG, DEXSCREENER_SLUGS } from '#portfolio/market/serviceNetworks.ts'
export { getTokenChanges } from '#portfolio/market/tokenChanges.ts'
export { getTokenMeta } from '#portfolio/market/tokenMeta.ts'
export { DCL_FEE_TIERS, dclPoolsBetween, getDclPool } from '#portfolio/near/dclPools.ts'
export { dclQuote } from '#portfolio/near/dclQuote.ts'
export { discoverNearExtraTokensStrict } from '#portfolio/near/discoverNearExtraTokens.ts'
export { JUSTHOOT_MAX_TAX_PIPS, getJustHootMarket } from '#portfolio/near/getJustHootMarket.ts'
export { justHootUsdPrice } from '#portfolio/near/justHootUsdPrice.ts'
export { getEvmNfts } from '#portfolio/nfts/getEvmNfts.ts'
export { getSolanaNfts } from '#portfolio/nfts/getSolanaNfts.ts'
export { getBtcOrdinals, getBtcRareSats } from '#portfolio/nfts/ordiscan.ts'
export { riskFlags } from '#portfolio/pools/core/riskFlags.ts'
export {
  DISCOVER_NETWORKS,
  getCandles,
  getChainDexes,
  getDiscoverFeed,
  getPoolsByAddress,
  getTrades,
} from '#portfolio/pools/poolFeeds.ts'
export { scanToken } from '#portfolio/scan/scanToken.ts'
export { MIN_SEARCH_LIQUIDITY_USD, isSafeSearchResult } from '#portfolio/search/core/verifiedTokens.ts'
export { resolveContract, searchTokens } from '#portfolio/search/lookups.ts'
export { searchAllTokens } from '#portfolio/search/searchAllTokens.ts'
export { STOCK_TOKENS, stockMeta } from '#portfolio/stocks/core/stockTokens.ts'
export { loadAllStockTokens } from '#portfolio/stocks/loadAllStockTokens.ts'
export { stocksDiscoverRows } from '#portfolio/stocks/stocksDiscoverRows.ts'
export {
  nadFunBuyData,
  nadFunLaunchData,
  nadFunLaunchedToken,
  nadFunSellData,
} from '#swap/curve/nadFunCalldata.ts'
export {
  createNadFunMetadata,
  randomNadFunSalt,
  requestNadFunSalt,
  uploadNadFunImage,
} from '#swap/curve/nadFunUploads.ts'
export { buildPumpFunBuyTx, buildPumpFunSellTx } from '#swap/curve/requestPumpTradeTx.ts'
export { buyPressure } from '#swap/terminal/core/buyPressure.ts'

export const {
  nodes: ALGOD_URLS,
  indexers: ALGO_INDEXER_URLS,
  explorer: ALGORAND_EXPLORER,
  pera: PERA_API,
} = chainNodes.algorand
export const {
  nodes: QUANTUS_RPCS,
  genesis: QUANTUS_GENESIS,
  ss58Prefix: QUANTUS_SS58_PREFIX,
  eraPeriod: QUANTUS_ERA_PERIOD,
  page: QUANTUS_EXPLORER,
} = quantus
export const { explorer: STARKNET_EXPLORER, prices: AVNU_IMPULSE } = starknet
export const { api: AVNU_API } = routes.avnu
export const { v1: JUSTHOOT_V1, v2: JUSTHOOT_V2, dao: JUSTHOOT_DAO } = launchpads.justHoot
export const { dclExchange: DCL_EXCHANGE } = near
export const { moneroLws: DEFAULT_MONERO_LWS } = DEFAULT_SERVICE_URLS
export const { headersFor: lwsHeaders } = backendClient
export const { broadcast: broadcastLitecoin } = UTXO_COINS.litecoin
export const { broadcast: broadcastDogecoin } = UTXO_COINS.dogecoin
export const { broadcast: broadcastBitcoinCash } = UTXO_COINS.bitcoincash
