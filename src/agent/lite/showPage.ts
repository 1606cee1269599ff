// After the kit's styles.
export { showPage } from '#app/ui/showPage.ts'
import '#app/ui/talk/talk.css'
import './pages.css'
