/** The pictures that a page may set for its cards. */
export interface PostCardIcons {
  like: string
  liked: string
  dislike: string
  disliked: string
  avatar: string
}
