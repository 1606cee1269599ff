/*
 * Passes a wipe on to the background, which then disconnects sites.
 */
import { onWipe } from '#app/session/sessionHooks.ts'

import { tellBackground } from './tellBackground.ts'

export const endSitesOnWipe = () => onWipe(() => tellBackground({ type: 'zelvar-wiped' }))
