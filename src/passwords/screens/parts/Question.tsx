import { type ReactNode, useEffect, useRef } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'

import { ErrorLine } from './ErrorLine.tsx'

/** A sheet with a yes and a no. The focus starts on the no, and closing the sheet is a no. */
export function Question({
  title,
  text,
  children,
  error,
  yes,
  no,
  onNo,
}: {
  title: string
  text: string
  children?: ReactNode
  error?: string | undefined
  yes: ReactNode
  no: string
  onNo: () => void
}) {
  const answers = useRef<HTMLDivElement>(null)
  useEffect(() => {
    answers.current?.querySelector('button')?.focus({ preventScroll: true })
  }, [])
  return (
    <BottomSheet title={title} className="kovra-sheet" onClose={onNo}>
      <p className="z-text">{text}</p>
      {children}
      <ErrorLine error={error} />
      <div ref={answers} className="z-pair">
        <BigButton variant="ghost" onClick={onNo}>
          {no}
        </BigButton>
        {yes}
      </div>
    </BottomSheet>
  )
}
