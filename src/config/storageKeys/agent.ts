export const agentKeys = {
  // Key-value store
  receipts: 'zelvar-agent-receipts',
  anchorTries: 'zelvar-agent-anchor-tries',
  // Local storage
  verifiedModels: 'zelvar-verified-models',
  // Session storage
  liteContext: 'zelvar-agent-lite-context',
  liteProposal: 'zelvar-agent-lite-proposal',
  liteLoading: 'zelvar-agent-lite-loading',
}
