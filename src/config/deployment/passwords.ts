import { appOrigin, service } from './profile.ts'

/** Its vaults lie in the mail contract's buckets. */
export const passwords = {
  /** Posts saves and pays their fee (`world/kovra`). There is no public one yet: while it is empty, saves ask to pay. */
  relayUrl: service('kovra-relay', ''),
  /** Where its passkeys work. */
  webAddress: appOrigin,
  /** For builds that are installed by hand; the wallet never checks. */
  versionUrl: service('kovra-relay/v1/version', ''),
  downloadPage: `${appOrigin}/download`,
}
