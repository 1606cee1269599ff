export { errorSentence } from '#app/i18n/errorSentence.ts'
