/** What the agent, a link or an order proposes: a tool's name and its parameters as texts. Nothing moves before the person agrees. */
export interface AgentAction {
  readonly tool: string
  readonly [parameter: string]: string | undefined
}
