import type { RuleTester } from 'oxlint/plugins-dev'

declare const plugin: { rules: { 'effect-answer': Parameters<RuleTester['run']>[1] } }
export default plugin
