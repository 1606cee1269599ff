export const agentKeys = {
  // Key-value store
  receipts: 'zelvar-agent-receipts',
  // Local storage
  verifiedModels: 'zelvar-verified-models',
}
