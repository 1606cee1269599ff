import './pullToRefresh.css'

import { useRef, useState, type ReactNode, type TouchEvent } from 'react'

/** A pull as long as this refreshes when it is let go. */
const PULL_REFRESH_PX = 68
const LONGEST_PULL_PX = 92
/** The content follows half of the finger's way. */
const FOLLOWS = 0.5

export function PullToRefresh({
  onRefresh,
  children,
  className = '',
}: {
  onRefresh: () => Promise<unknown>
  children: ReactNode
  className?: string
}) {
  const [pull, setPull] = useState(0)
  const [refreshing, setRefreshing] = useState(false)
  /** `from` is absent when the touch didn't begin at the top of the page. */
  const touch = useRef<{ from?: number; pull: number }>({ pull: 0 })

  const follow = (event: TouchEvent) => {
    const { from } = touch.current
    if (from === undefined) return
    const travel = heightOf(event) - from
    if (travel > 0 && !isAtTop()) return
    touch.current.pull = Math.min(Math.max(travel, 0) * FOLLOWS, LONGEST_PULL_PX)
    setPull(touch.current.pull)
  }
  const release = async () => {
    const { from, pull: pulled } = touch.current
    if (from === undefined) return
    touch.current = { pull: 0 }
    if (pulled >= PULL_REFRESH_PX) {
      setRefreshing(true)
      setPull(PULL_REFRESH_PX)
      await onRefresh().catch(() => undefined)
      setRefreshing(false)
    }
    setPull(0)
  }
  const giveUp = () => {
    touch.current = { pull: 0 }
    if (!refreshing) setPull(0)
  }

  return (
    <div
      className={`pull ${pull > 0 && !refreshing ? 'is-held' : ''} ${className}`}
      onTouchStart={(event) => {
        touch.current = isAtTop() && !refreshing ? { from: heightOf(event), pull: 0 } : { pull: 0 }
      }}
      onTouchMove={follow}
      onTouchEnd={() => void release()}
      onTouchCancel={giveUp}
    >
      <div className="pull-strip" style={{ height: pull > 4 || refreshing ? pull : 0 }}>
        <i
          className={refreshing ? 'is-turning' : undefined}
          style={{
            opacity: Math.min(pull / PULL_REFRESH_PX, 1),
            rotate: refreshing ? undefined : `${pull * 3}deg`,
          }}
        />
      </div>
      <div style={{ translate: refreshing || pull === 0 ? undefined : `0 ${pull * 0.15}px` }}>{children}</div>
    </div>
  )
}

const isAtTop = () => window.scrollY <= 0
const heightOf = ({ touches }: TouchEvent) => touches[0]?.clientY ?? 0
