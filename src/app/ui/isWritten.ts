/**
 * Tells from selectors and values whether a field, or a form as a whole, holds something that was
 * written.
 */
const FIELDS = 'textarea, input:not([type=checkbox], [type=radio])'
const NO_WRITING = '[type=range], [type=file], [inputmode=search], [data-proposed]'

export const isWritten = (field: Element): boolean =>
  field.matches(FIELDS) && (field as HTMLInputElement).value !== ''

export const isSearch = (field: Element): boolean => field.matches('[inputmode=search]')

/**
 * A search or a proposed value doesn't count here, though isWritten alone says yes to it. A null
 * form gives false.
 */
export const holdsWriting = (form: Element | null): boolean =>
  [...(form?.querySelectorAll(FIELDS) ?? [])].some((field) => isWritten(field) && !field.matches(NO_WRITING))
