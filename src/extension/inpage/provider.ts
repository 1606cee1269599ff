// Runs among the site's own scripts, so nothing here is trusted or secret.

import { openChannel } from './channel.ts'
import { offerEvm } from './offerEvm.ts'
import { offerNear } from './offerNear.ts'
import { offerSolana } from './offerSolana.ts'

if (isSecureContext) {
  offerEvm(openChannel('evm'))
  offerSolana(openChannel('solana'))
  offerNear(openChannel('near'))
}
