/*
 * Wraps a change of the Bluetooth link so that a failure becomes a toast, worded by the error's
 * `code`.
 */
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { meshDict } from '#mesh/texts.ts'

export function useLinkChange(): ReturnType<typeof useRun<void>> {
  return useRun({
    onError: (error) => {
      // `Object(error)` keeps the destructuring from throwing when the thrown value is null or
      // undefined.
      const { code } = Object(error) as { code?: unknown }
      const key =
        code === 'denied' ? 'relay.denied' : code === 'bluetooth-off' ? 'relay.btOff' : 'relay.failed'
      toast(meshDict.t(key), 'alert', 5000)
    },
  })
}
