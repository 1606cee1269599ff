export const agentKeys = {
  // Key-value store
  receipts: 'zelvar-agent-receipts',
  // Local storage
  verifiedModels: 'zelvar-verified-models',
  // Session storage
  liteContext: 'zelvar-agent-lite-context',
  liteProposal: 'zelvar-agent-lite-proposal',
  liteLoading: 'zelvar-agent-lite-loading',
}
