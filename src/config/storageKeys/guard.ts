export const guardKeys = {
  // Key-value store
  phishingList: 'zelvar-phish-list',
  rdapBootstrap: 'zelvar-rdap-bootstrap',
  domainAge: 'zelvar-domain-age',
  /** In front of each of the kit's own keys. */
  walletConnectPrefix: 'zelvar-wc:',
  extensionSites: 'zelvar-ext-conns',
  // Local storage
  hasWcSessions: 'zelvar-wc-connected',
  wcApproved: 'zelvar-wc-approved',
  sitePermissions: 'zelvar-site-perms',
  dappConnections: 'zelvar-dapp-conns',
  browserRecents: 'zelvar-browser-recents',
}
