import { nextTick } from 'vue'

/** Once the latest changes are on the screen, so that a transition that starts now starts from them. */
export async function drawn() {
  await nextTick()
  document.body.getBoundingClientRect()
}
