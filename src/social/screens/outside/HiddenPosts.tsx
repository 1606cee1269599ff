import { applyRecipe } from '#social/sources/recipes/feedRecipe.ts'
import { useFeedRecipeStore } from '#social/sources/recipes/useFeedRecipeStore.ts'
import { useSourcesStore, visibleSourcePosts } from '#social/sources/store/useSourcesStore.ts'

import { useOutsideT } from './texts.ts'

/** How much the person's rules hide, so that nobody takes a strict rule for an empty network. */
export function HiddenPosts() {
  const t = useOutsideT()
  const recipe = useFeedRecipeStore((store) => store.recipe)
  const posts = visibleSourcePosts(useSourcesStore())
  const n = posts.length - applyRecipe(posts, recipe).length
  if (n === 0) return null
  if (n === posts.length) return <p className="z-note">{t('feed.allHidden')}</p>
  return <p className="z-note">{n === 1 ? t('feed.hidden.one') : t('feed.hidden.other', { n })}</p>
}
