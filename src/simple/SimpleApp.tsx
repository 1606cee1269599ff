import { Face } from '#app/ui/Face.tsx'

import type { SimpleBridge } from './bridge.ts'
import { SimpleHome } from './SimpleHome.tsx'

/** The shell for everyday money. */
export function SimpleApp({ bridge }: { bridge: SimpleBridge }) {
  return (
    <>
      <header className="z-bar">
        <Face name={bridge.account.name} />
      </header>
      <SimpleHome bridge={bridge} />
    </>
  )
}
