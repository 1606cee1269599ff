/** What one tab tells the others: the wallet was removed, privacy mode was turned on, the wallet locked here. */
export interface LifecycleMessage {
  t: 'wipe' | 'privacy' | 'lock'
}

export interface Lifecycle {
  /** Never fails: without the other tabs there is nobody to tell. */
  post: (t: LifecycleMessage['t']) => void
  close: () => void
}

/** Hears the other tabs, never this one. */
export function openLifecycle(name: string, hear: (t: LifecycleMessage['t']) => void): Lifecycle {
  const channel = openChannel(name)
  if (channel) {
    channel.onmessage = ({ data }: MessageEvent<Partial<LifecycleMessage> | null>) => {
      if (data?.t) hear(data.t)
    }
  }
  return {
    post: (t) => {
      try {
        channel?.postMessage({ t } satisfies LifecycleMessage)
      } catch {
        // A channel that closed with its page.
      }
    },
    close: () => channel?.close(),
  }
}

function openChannel(name: string): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel(name)
  } catch {
    return undefined
  }
}
