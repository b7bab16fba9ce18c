import { backendUrl } from '@/config/settings'

/** The picture of a virtual pet that has none of its own yet. */
export const defaultVirtualPetAvatars = () => ({
  cat: `${backendUrl()}/uploads/app/xn_cat.png`,
  dog: `${backendUrl()}/uploads/app/xn_dog.png`,
})
