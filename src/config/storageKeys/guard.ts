export const guardKeys = {
  // Key-value store
  phishingList: 'zelvar-phish-list',
  rdapBootstrap: 'zelvar-rdap-bootstrap',
  domainAge: 'zelvar-domain-age',
  // Local storage
  sitePermissions: 'zelvar-site-perms',
  dappConnections: 'zelvar-dapp-conns',
  browserRecents: 'zelvar-browser-recents',
}
