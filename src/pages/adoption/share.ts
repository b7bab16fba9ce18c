import { onSharePage, onShareTimeline } from '@/phone'
import { collapseShareText, cutShareTitle, makeShareLink, SHARE_TARGET_TYPE, type ShareOptions } from '@/utils/community/share-link'
import { toPositiveId } from '@/utils/ids'
import { withQuery } from '@/utils/paths'

import { shortPlaceOf, type AdoptionPost } from './post'

const ADOPTION_SHARE_DEFAULT_TITLE = '宠物领养信息'
const ADOPTION_SHARE_TAIL_TEXT = '打开Pawlyra App 查看领养详情'
const DEFAULT_IMAGE = '/static/icons/empty-community.svg'

type SharedPost = Partial<AdoptionPost>

interface TextOptions {
  fallbackTitle?: string
  /** The last line; none when it is empty. */
  tailText?: string
}

function buildAdoptionShareText(
  title: string,
  post: SharedPost,
  { fallbackTitle = ADOPTION_SHARE_DEFAULT_TITLE, tailText = ADOPTION_SHARE_TAIL_TEXT }: TextOptions = {},
): string {
  const place = collapseShareText(shortPlaceOf(post))
  const lines = [
    collapseShareText(title) || collapseShareText(fallbackTitle),
    collapseShareText(post.story || post.remark) || '查看照片、送养说明和领养要求',
    place && `所在地区：${place}`,
    tailText,
  ]
  return lines.filter(Boolean).join('\n')
}

export function buildAdoptionShareOptions(post: SharedPost, options: TextOptions = {}): ShareOptions {
  const name = collapseShareText(post.pet_name)
  const title = name ? `宠物领养 | ${name}正在找新家` : collapseShareText(options.fallbackTitle) || ADOPTION_SHARE_DEFAULT_TITLE
  const shareTitle = cutShareTitle(title)
  return {
    postId: post.id ?? '',
    shareTitle,
    shareImage: post.photos?.length ? (post.photos[0] ?? '') : DEFAULT_IMAGE,
    shareText: buildAdoptionShareText(shareTitle, post, options),
  }
}

/** With its link made, a post is shared by title and link alone. */
export async function prepareAdoptionShareOptions(post: SharedPost): Promise<ShareOptions> {
  const options = buildAdoptionShareOptions(post, { tailText: '' })
  const shareLink = await makeShareLink(SHARE_TARGET_TYPE.ADOPTION_POST, options.postId)
  return { ...options, shareText: options.shareTitle, shareLink }
}

/** What a mini-program hands to a chat or to the timeline from a page about one animal. */
export function useAdoptionShare(known: () => ShareOptions, { inTimeline }: { inTimeline: boolean }) {
  onSharePage(({ data = {} }) => {
    const { postId, shareTitle, shareImage } = data as Partial<ShareOptions>
    const id = toPositiveId(postId) ?? toPositiveId(known().postId)
    return {
      title: shareTitle || known().shareTitle,
      path: id ? withQuery('/pages/adoption/detail', { id }) : '/pages/adoption/square',
      imageUrl: shareImage || known().shareImage,
    }
  })
  onShareTimeline(() => {
    const { postId, shareTitle, shareImage } = known()
    return { title: shareTitle, imageUrl: shareImage, query: inTimeline && postId ? `id=${postId}` : '' }
  })
}
