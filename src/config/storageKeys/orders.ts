export const ordersKeys = {
  // Key-value store; followed by ":" and the owner's address in lower case
  rules: 'zelvar-orders',
  // The same; followed by ":" and the session key's address
  openSessionBatch: 'zelvar-autopilot-batch',
  // Local storage
  autoTradeSpend: 'zelvar-main-autotrade-spend',
  backgroundWindow: 'zelvar-bg-window',
  batteryNudged: 'zelvar-bg-battery-nudged',
  watchClientId: 'zelvar-client-id',
  armedWatches: 'zelvar-armed-watches',
  pushToken: 'zelvar-fcm-token',
}
