import { toPositiveId } from '@/utils/ids'
import { firstText } from '@/utils/text'

import type { AdoptionPost } from '../post'

type Shared = Partial<Pick<AdoptionPost, 'pet_name' | 'photos' | 'remark' | 'district' | 'city' | 'location_name'>>

/** What a new post is shared with: the backend's words before the form's. */
export function snapshotOf(post: AdoptionPost | undefined, known: Shared): Partial<AdoptionPost> {
  const story = firstText(post?.story, post?.remark, known.remark)
  return {
    id: toPositiveId(post?.id) ?? undefined,
    pet_name: firstText(post?.pet_name, known.pet_name),
    photos: post?.photos?.length ? post.photos : known.photos,
    story,
    remark: story,
    district: firstText(post?.district, known.district),
    city: firstText(post?.city, known.city),
    location_name: firstText(post?.location_name, known.location_name),
  }
}
