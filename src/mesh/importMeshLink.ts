import { toast } from '#app/ui/toast.ts'
import { attempt } from '#lib/attempt.ts'

import { importResultMessage } from './importResultMessage.ts'
import { importMeshCode, startMesh } from './mesh.ts'
import { MESH_CODE_PREFIX } from './meshCode.ts'

const MESH_QUERY_KEY = 'mesh'
const BANNER_MS = 9000

/** Needs no wallet. The code leaves the address first, so that a reload doesn't import it again. */
export function importMeshFromStartUrl(): void {
  const link = location.href
  const address = new URL(link)
  if (!address.searchParams.has(MESH_QUERY_KEY)) return
  address.searchParams.delete(MESH_QUERY_KEY)
  attempt(() => history.replaceState(history.state, '', address))
  importMeshLink(link)
}

/** Whether the link holds a code, whose import has then begun. */
export function importMeshLink(link: string): boolean {
  const code = attempt(() => new URL(link).searchParams.get(MESH_QUERY_KEY)) ?? ''
  if (!/^[\w-]{20,4000}$/.test(code)) return false
  void importMeshLinkAtStart(code)
  return true
}

async function importMeshLinkAtStart(code: string): Promise<void> {
  await startMesh()
  const { text, kind } = importResultMessage(await importMeshCode(MESH_CODE_PREFIX + code))
  toast(text, kind === 'alert' ? kind : 'positive', BANNER_MS)
}
