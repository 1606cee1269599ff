import './posts.css'

import type { MouseEvent, ReactNode } from 'react'

/** The frame of a post from any network: who, words, pictures, what is on offer, what can be done. */
export function PostCard({
  above,
  avatar,
  author,
  onAuthor,
  byline,
  menu,
  body,
  onOpen,
  children,
  actions,
  lead = false,
}: {
  /** "Kenji reposted". */
  above?: ReactNode
  avatar: ReactNode
  author: ReactNode
  onAuthor?: { title: string; onPress: () => void } | undefined
  /** After the name: a tag, a handle, the age. */
  byline: ReactNode
  /** An `OverflowMenu`. */
  menu?: ReactNode
  body: ReactNode
  /** A press on the body, but not on its buttons and links. Offer the keyboard the same as a `PostAction`. */
  onOpen?: (() => void) | undefined
  /** Under the body: a `MediaGrid`, `PostOffer`s. */
  children?: ReactNode
  /** `PostAction`s, then anything that they unfold. */
  actions?: ReactNode
  /** The post that a thread is about: on the ground, a size larger. */
  lead?: boolean
}) {
  const open = ({ target }: MouseEvent) => {
    const selecting = getSelection()?.isCollapsed === false
    if (!selecting && target instanceof Element && !target.closest('button, a')) onOpen?.()
  }
  return (
    <article className={lead ? 'z-post z-post--lead' : 'z-pane z-post'}>
      {above && <div className="z-note">{above}</div>}
      <header>
        {avatar}
        <div className="z-post__who">
          {onAuthor ? (
            <button className="z-name" type="button" title={onAuthor.title} onClick={onAuthor.onPress}>
              <bdi>{author}</bdi>
            </button>
          ) : (
            <bdi className="z-name">{author}</bdi>
          )}
          <span>{byline}</span>
        </div>
        {menu}
      </header>
      {body && (
        <div className={onOpen ? 'z-post__opens' : undefined} onClick={open}>
          {body}
        </div>
      )}
      {children}
      {actions && <div className="z-acts">{actions}</div>}
    </article>
  )
}
