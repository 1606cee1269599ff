import './offers.css'

import type { ReactNode } from 'react'

/** Words with the `PostOffer` that they are about. */
export const PostPick = ({ children }: { children: ReactNode }) => <div className="z-pick">{children}</div>
