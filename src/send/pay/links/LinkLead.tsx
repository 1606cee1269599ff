import { Title } from '#app/ui/Title.tsx'
import { Total } from '#app/ui/Total.tsx'

export function LinkLead({ title, sum, memo }: { title: string; sum: string; memo: string | undefined }) {
  return (
    <>
      <Title text={memo && `“${memo}”`}>{title}</Title>
      <Total>{sum}</Total>
    </>
  )
}
