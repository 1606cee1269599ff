import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { peerService } from '#config/deployment/ramps.ts'

export function PeerText({ text }: { text: string }) {
  return renderRichText(text, {
    b: (words) => <b>{words}</b>,
    a: (words) => (
      <a className="z-link" href={peerService.appUrl} target="_blank" rel="noopener noreferrer">
        {words}
      </a>
    ),
  })
}
