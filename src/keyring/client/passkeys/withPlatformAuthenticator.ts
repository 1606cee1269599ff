/** While `work` runs, new passkeys are made on this device only, whoever asks for them. */
export async function withPlatformAuthenticator<T>(work: () => Promise<T>): Promise<T> {
  const { credentials } = navigator
  // The native shell puts its own function here; the browser's stands on the prototype.
  const replaced = Object.getOwnPropertyDescriptor(credentials, 'create')
  const create = credentials.create.bind(credentials)
  const onThisDevice: CredentialsContainer['create'] = (options) =>
    create(
      options?.publicKey && {
        ...options,
        publicKey: {
          ...options.publicKey,
          authenticatorSelection: {
            ...options.publicKey.authenticatorSelection,
            authenticatorAttachment: 'platform',
          },
        },
      },
    )
  Object.defineProperty(credentials, 'create', { value: onThisDevice, configurable: true, writable: true })
  try {
    return await work()
  } finally {
    if (replaced) Object.defineProperty(credentials, 'create', replaced)
    else delete (credentials as Partial<CredentialsContainer>).create
  }
}
