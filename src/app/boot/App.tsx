/**
 * Renders one fixed heading, with no props and no state.
 */
export function App() {
  return <h1>ZELVAR</h1>
}
