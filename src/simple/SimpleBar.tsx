import { layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { UnreadMark, useUnreadText } from '#app/ui/talk/UnreadCount.tsx'
import { useNavHeight } from '#app/ui/useNavHeight.ts'
import { useTabLight } from '#app/ui/useTabLight.ts'
import { useUnreadMail } from '#messaging/unreadMail.ts'

import { SIMPLE_TABS, TAB_ICONS, type SimpleTab } from './tabs.ts'
import { useSimpleT } from './texts.ts'

export function SimpleBar({
  tab,
  accountId,
  onGo,
  onAsk,
}: {
  tab: SimpleTab
  accountId: string
  onGo: (tab: SimpleTab) => void
  onAsk: () => void
}) {
  const t = useSimpleT()
  const dock = useSettingsStore((settings) => layoutSpecOf(settings.layout).nav === 'dock')
  const unread = useUnreadMail((counts) => counts[accountId] ?? 0)
  const unreadText = useUnreadText(unread)
  const bar = useTabLight(tab)
  useNavHeight(bar)
  const tabButton = (id: SimpleTab) => (
    <button
      key={id}
      type="button"
      aria-label={t(`nav.${id}`)}
      aria-description={id === 'friends' ? unreadText : undefined}
      aria-current={id === tab ? 'page' : undefined}
      onClick={() => onGo(id)}
    >
      <UnreadMark count={id === 'friends' ? unread : 0}>
        <Icon name={TAB_ICONS[id]} />
      </UnreadMark>
      {t(`nav.${id}`)}
    </button>
  )
  return (
    <div className={`simple-bar ${dock ? 'simple-bar--dock' : 'z-foot'}`}>
      <nav ref={bar} className={dock ? 'z-dock' : 'z-pill z-pill--slides'} aria-label={t('nav.main')}>
        {!dock && <i aria-hidden="true" />}
        {SIMPLE_TABS.slice(0, 2).map(tabButton)}
        <button className="z-ask" type="button" aria-label={t('nav.ask')} onClick={onAsk}>
          <Icon name="agent" />
        </button>
        {SIMPLE_TABS.slice(2).map(tabButton)}
      </nav>
    </div>
  )
}
