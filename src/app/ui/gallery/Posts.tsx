/*
 * Draws a feed of sample posts around a post writer, with covers, offers, menus, a card and a
 * celebration to try. `Posts` holds the state for the whole page, and its buttons switch parts on
 * by setting it. The local `Post` supplies a full set of default props, so each sample passes only
 * what makes it different. Most actions lead to a toast or to nothing.
 */
import { useRef, useState, type ComponentProps } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { CountStepper } from '#app/ui/CountStepper.tsx'
import { Celebration } from '#app/ui/Celebration.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { OverflowMenu } from '#app/ui/OverflowMenu.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { AttachedFile } from '#app/ui/talk/AttachedFile.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { FeedColumns } from '#app/ui/talk/FeedColumns.tsx'
import { FloatingButton } from '#app/ui/talk/FloatingButton.tsx'
import { FoldedText } from '#app/ui/talk/FoldedText.tsx'
import { GhostPosts } from '#app/ui/talk/GhostPosts.tsx'
import { Headline } from '#app/ui/talk/Headline.tsx'
import { MediaCover } from '#app/ui/talk/MediaCover.tsx'
import { MediaGrid } from '#app/ui/talk/MediaGrid.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { PostOffer } from '#app/ui/talk/PostOffer.tsx'
import { PostOffers } from '#app/ui/talk/PostOffers.tsx'
import { PostPick } from '#app/ui/talk/PostPick.tsx'
import { PostWriter } from '#app/ui/talk/PostWriter.tsx'
import { Slab } from '#app/ui/talk/Slab.tsx'
import { toast } from '#app/ui/toast.ts'

const nothing = () => undefined
/**
 * Spread into each `FoldedText`, including the default body in `Post`, so the two labels read the
 * same throughout the feed.
 */
const folding = { more: 'Show more', less: 'Show less' }
/**
 * The labels that every `MediaGrid` here needs, kept together so that no grid goes without.
 */
const viewing = { openLabel: 'Open the picture', viewerLabel: 'Picture' }
/**
 * One name is there twice, so neither `url` nor `alt` is unique in this list. The posts cut it to
 * get different grids: all three pictures, the last two with `slice(1)`, and one with `slice(2)`.
 */
const pictures = ['chog', 'doge', 'chog'].map((name) => ({ url: `/skins/${name}-thumb.webp`, alt: name }))

export function Posts() {
  // Goes from false to true once; nothing sets it back. Until then the grid is not rendered and
  // the cover is given no picture URLs, which keeps its note about the IP address true: nothing is
  // fetched before the press. The cover's "2 pictures" must match `slice(1)`.
  const [shown, setShown] = useState(false)
  // Moves only the pressed look of the heart; the number beside it is fixed text.
  const [liked, setLiked] = useState(true)
  // Counts presses of Celebrate and doubles as the card's id. At 0 no card is passed. The first
  // press gives id 1 and the second id 2, so each moment can be told from the last although the
  // title and text are the same.
  const [moments, setMoments] = useState(0)
  // Starts at one copy, and the stepper is told to stop at 3.
  const [copies, setCopies] = useState(1)
  // The card is mounted only while this is true: "Show its card" sets it, and the card's own
  // `onClose` clears it.
  const [hasSlab, setSlab] = useState(false)
  // Handed to both the writer and the floating button, so that the button can reach the writer's
  // text area. It is null until that element has mounted.
  const writing = useRef<HTMLTextAreaElement>(null)
  // The writer's text is held here, so the field shows what `setText` last stored.
  const [text, setText] = useState('The harbour at five, before the boats go out.')
  return (
    <main className="gallery">
      <PostWriter
        label="What’s new?"
        field={writing}
        value={text}
        onChange={setText}
        maxLength={20_000}
        attach={{ label: 'Attach a file', accept: 'image/*', disabled: false, onPick: nothing }}
        cost={
          <>
            <b>≈ 0.8412 MON</b>5 transactions
          </>
        }
        button={<Button onClick={nothing}>Inscribe</Button>}
      >
        <AttachedFile
          name="harbour.jpg"
          size={
            <>
              3.4 MB → <b>412 KB</b>
            </>
          }
          note={
            <>
              Drawn anew, without place or camera data.{' '}
              <LinkButton onClick={nothing}>Use the original</LinkButton>
            </>
          }
          remove={{ label: 'Remove harbour.jpg', onRemove: nothing }}
        />
      </PostWriter>
      <FeedColumns beside={<p className="z-note">Stays in sight</p>}>
        <GhostPosts />
      </FeedColumns>
      <FloatingButton label="Write a post" field={writing} />
      <Post
        author="Noor Haddad"
        onOpen={() => toast('Opens the thread')}
        body={
          <FoldedText {...folding}>
            Paid the whole studio in <LinkButton onClick={nothing}>$USDC</LinkButton> this month.
          </FoldedText>
        }
      >
        <MediaGrid {...viewing} pictures={pictures} />
        <PostOffer title="Edition · 37 of 100 collected" note="2 MON · 2d left">
          <Button intent="ghost">Collect</Button>
        </PostOffer>
      </Post>
      <Post
        author="A name that is far too long for the one line it was given"
        above="Kenji reposted"
        byline="@treyes · 5h"
        actions={
          <>
            <PostAction icon="repost" label="Reposts">
              21
            </PostAction>
            <PostAction icon="heart" label="Likes" pressed={liked} onPress={() => setLiked(!liked)}>
              129
            </PostAction>
            <PostAction end>On Lens</PostAction>
          </>
        }
      >
        {shown ? (
          <MediaGrid {...viewing} pictures={pictures.slice(1)} />
        ) : (
          <MediaCover note="Their host will see your IP address." onPress={() => setShown(true)}>
            Show 2 pictures
          </MediaCover>
        )}
      </Post>
      <Post
        author="0x6103…38a0"
        byline={
          <>
            <Tag>You</Tag> · 1h
          </>
        }
        body={<FoldedText {...folding}>{'Dunes, and the sea at night.\n'.repeat(20)}</FoldedText>}
      />
      <Post
        author="The Harbour Post"
        avatar={<Avatar address="harbour" name="The Harbour Post" size={40} />}
        body={<Headline href="#">Ferries run again after the storm, an hour late</Headline>}
        actions={
          <PostAction icon="external" end href="#">
            Read at harbour.example
          </PostAction>
        }
      />
      <Post author="Ines Valente" body={<Ghost width={8} />}>
        <MediaCover loading={{ label: 'Checking', percent: 40 }}>Checking 2/5</MediaCover>
        <MediaCover>This picture waits to be screened.</MediaCover>
      </Post>
      <Post
        author="Kenji Arai"
        body={
          <PostPick>
            <p>I use it every day.</p>
            <PostOffer title="0x5a45…0001" note="+12% since the call">
              <Button intent="ghost">Look at the token</Button>
            </PostOffer>
          </PostPick>
        }
      >
        <PostOffers>
          <PostAction icon="gem" onPress={nothing}>
            Make an edition
          </PostAction>
          <PostAction icon="flame" onPress={() => setSlab(true)}>
            Show its card
          </PostAction>
        </PostOffers>
        <CountStepper
          label="Copies"
          fewer="One copy less"
          more="One copy more"
          value={copies}
          most={3}
          onChange={setCopies}
        />
      </Post>
      {hasSlab && (
        <Slab
          label="The post as a card"
          closeLabel="Close"
          tone={1}
          brand="ZELVAR · GLISK"
          serial="#CC30A187 · Standard · 2026-12-26"
          grade="12"
          gradeNote="of 250"
          author="Kenji Arai"
          text="The night market is back on the pier."
          foot={['Inscribed on Monad', '2 yours']}
          onClose={() => setSlab(false)}
        />
      )}
      <Post author="Tomás Reyes" lead>
        <MediaGrid {...viewing} pictures={pictures.slice(2)} />
        <Button onClick={() => setMoments(moments + 1)}>Celebrate</Button>
      </Post>
      <Celebration
        card={
          moments > 0 ? { id: moments, icon: 'up', title: 'You are Halvorn now', sub: '312 XP' } : undefined
        }
      />
    </main>
  )
}

/**
 * A `PostCard` with sample values for whatever the caller leaves out. `author` is split off
 * because it is needed twice, as the name and as the avatar's address. Everything else, `children`
 * included, is passed through. A prop replaces its default whole and is not merged: a caller that
 * gives `actions` loses Reply and the Inscribed button along with the line it unfolds.
 */
function Post({ author, ...post }: Partial<ComponentProps<typeof PostCard>> & { author: string }) {
  // Each post has its own flag, so unfolding the proof of one leaves the others closed.
  const [proof, setProof] = useState(false)
  // The spread has to stay last. Above the defaults it would lose to them, and a post with its own
  // byline would still read "· 2h". A prop passed as undefined overrides its default as well.
  return (
    <PostCard
      avatar={<Avatar address={author} size={40} />}
      author={author}
      onAuthor={{ title: 'Copy the address', onPress: nothing }}
      byline="· 2h"
      menu={
        <OverflowMenu
          label="Options"
          items={[
            { icon: 'eyeOff', text: 'Hide this post', onChoose: () => toast('Hidden') },
            { icon: 'plus', text: 'Follow', onChoose: nothing },
            { icon: 'block', text: 'Block', destructive: true, onChoose: nothing },
            { icon: 'copy', text: 'Copy post id', onChoose: nothing },
          ]}
        />
      }
      body={<FoldedText {...folding}>The night market is back on the pier.</FoldedText>}
      actions={
        <>
          <PostAction icon="bubble" onPress={nothing}>
            Reply
          </PostAction>
          <PostAction icon="gem" end expanded={proof} onPress={() => setProof(!proof)}>
            Inscribed · 318 B
          </PostAction>
          {proof && <p>One chunk of 318 bytes, in block 41,200,118.</p>}
        </>
      }
      {...post}
    />
  )
}
