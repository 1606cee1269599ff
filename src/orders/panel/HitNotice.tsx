import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'

import { useOrdersT } from './texts.ts'

const permissionNow = () => (typeof Notification === 'undefined' ? 'denied' : Notification.permission)

export function HitNotice() {
  const t = useOrdersT()
  const [permission, setPermission] = useState(permissionNow)
  return (
    <div className="orders-line">
      <p className="z-note">{t(`orders.told.${permission}`)}</p>
      {permission === 'default' && (
        <Button
          intent="ghost"
          onClick={() => void Notification.requestPermission().then(setPermission, () => undefined)}
        >
          {t('orders.notify')}
        </Button>
      )}
    </div>
  )
}
