import { INSCRIPTION_ADDRESS, reportMailbox } from '#config/deployment/social.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'

const REPORT_SUBJECT = 'ZELVAR Cavrel report'

/** Opens a mail to the operator, which the person completes and sends. */
export function reportPost(item: Pick<InscribedPost, 'id' | 'author'>): void {
  location.assign(reportLink(item))
}

export function reportLink({ id, author }: Pick<InscribedPost, 'id' | 'author'>): string {
  const body = [
    `Post id: ${id}`,
    `Author: ${author}`,
    `Contract: ${INSCRIPTION_ADDRESS}`,
    '',
    'What is wrong with it:',
    '',
  ].join('\n')
  return `mailto:${reportMailbox}?subject=${encodeURIComponent(REPORT_SUBJECT)}&body=${encodeURIComponent(body)}`
}
