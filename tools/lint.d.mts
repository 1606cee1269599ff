import type { RuleTester } from 'oxlint/plugins-dev'

type Rule = Parameters<RuleTester['run']>[1]
declare const plugin: { rules: { 'effect-answer': Rule; 'text-field': Rule } }
export default plugin
