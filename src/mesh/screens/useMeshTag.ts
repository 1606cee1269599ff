import { useEffect, useState } from 'react'

import { clearMeshTag, meshTagStatus, setMeshTag } from '#mesh/relay/nativeRelay.ts'

export type TapState = 'none' | 'nfc-off' | 'ready'

/** The phone answers as an NFC tag with this link for as long as the caller is mounted. */
export function useMeshTag(text: string): TapState {
  const [state, setState] = useState<TapState>('none')
  useEffect(() => {
    let isShown = true
    const offer = async (): Promise<TapState> => {
      const { supported, enabled } = await meshTagStatus()
      if (!supported || !isShown) return 'none'
      if (!enabled) return 'nfc-off'
      await setMeshTag(text)
      if (!isShown) await clearMeshTag()
      return 'ready'
    }
    void offer()
      .catch((): TapState => 'none')
      .then((found) => isShown && setState(found))
    return () => {
      isShown = false
      void clearMeshTag()
    }
  }, [text])
  return state
}
