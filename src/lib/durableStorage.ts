/** False when the browser refuses or cannot be asked. */
export async function requestDurableStorage(): Promise<boolean> {
  try {
    // The `await` has to stay inside the `try`: without it a rejection would bypass the `catch`. A
    // missing `storage` throws a TypeError here and ends in false as well.
    return await navigator.storage.persist()
  } catch {
    return false
  }
}

export async function hasDurableStorage(): Promise<boolean> {
  try {
    const permissions = extensionPermissions()
    return permissions
      ? await permissions.contains({ permissions: ['unlimitedStorage'] })
      : await navigator.storage.persisted()
  } catch {
    return false
  }
}

interface ExtensionPermissions {
  contains(wanted: { permissions: string[] }): Promise<boolean>
}

function extensionPermissions(): ExtensionPermissions | undefined {
  // Undefined sends the caller on to `navigator.storage`, as does an extension page without
  // `chrome.permissions`.
  if (globalThis.location?.protocol !== 'chrome-extension:') return undefined
  return (globalThis as { chrome?: { permissions?: ExtensionPermissions } }).chrome?.permissions
}
