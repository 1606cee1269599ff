import { onWipe } from '#app/session/sessionHooks.ts'

import { tellBackground } from './tellBackground.ts'

/** Open sites hear that they are disconnected, and waiting requests are rejected. */
export const endSitesOnWipe = () => onWipe(() => tellBackground({ type: 'zelvar-wiped' }))
