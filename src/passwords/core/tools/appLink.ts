const APP_LINK = /^(?:androidapp:\/\/|android:\/\/[^@\s]+@)(\w+(?:\.\w+)*)\/?$/i

/** The package that an item's address names: `androidapp://<package>` or `android://<signer>@<package>`. */
export const appLinkPackage = (url: string): string | undefined => APP_LINK.exec(url.trim())?.[1]
