/*
 * Joins the mesh store and the phone's link flags into one view.
 */
import { useEffect, useState } from 'react'

import { type MeshState, useMeshState } from '#mesh/mesh.ts'
import { type MeshLinkStatus, meshLinkStatus } from '#mesh/relay/nativeRelay.ts'

export interface MeshView extends MeshState {
  /** Absent before the first read. */
  readonly link: MeshLinkStatus | undefined
}

export function useMesh(): MeshView {
  const [link, setLink] = useState<MeshLinkStatus>()
  useEffect(() => {
    // The flags aren't part of the store, so they are read at mount and again after each store
    // change.
    const read = () => void meshLinkStatus().then(setLink)
    read()
    return useMeshState.subscribe(read)
  }, [])
  return { ...useMeshState(), link }
}
