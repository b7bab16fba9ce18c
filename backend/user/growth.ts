import type { Sticker } from '../../src/pages/user/stickers.vue'
import type { TaskSection } from '../../src/pages/user/tasks/tasks'
import { area, caller, ok, signedIn } from '../http'
import { pictures } from '../pictures'
import { sections, taskFor } from './tasks'
import type { User } from './users'

const ownSections = (user: User): TaskSection[] =>
  sections.map((section, place) => ({
    type: section.type,
    label: section.label,
    tasks: section.tasks.map((task, index) => taskFor(user, section, task, place * 100 + index + 1)),
  }))

const tasksIn = (own: TaskSection[]) => own.flatMap(({ tasks = [] }) => tasks)

/** Given for tasks; the last one at activities. */
const stickers = [
  ['第一步', 'cat', 11],
  ['小有名气', 'corgi', 4],
  ['满月', 'grey-cat', 7],
  ['罐头自由', 'dog', 8],
  ['安静的朋友', 'rabbit', 3],
  ['领养代替购买', 'black-cat', 9],
  ['守时', 'white-dog', 5],
  ['一起散步', 'poodle', 2],
] as const

export const growth = area()

growth.get('/tasks', signedIn, call => {
  const own = ownSections(caller(call))
  const tasks = tasksIn(own)
  const completed = tasks.filter(task => task.is_completed).length
  const summary = {
    total_tasks: tasks.length,
    completed_tasks: completed,
    reward_granted_tasks: completed,
    completion_rate: completed / tasks.length,
  }
  return ok<{ enabled: boolean; summary: object; sections: TaskSection[] }>(call, { enabled: true, summary, sections: own })
})

growth.get('/stickers', signedIn, call => {
  const tasks = tasksIn(ownSections(caller(call)))
  const shown = stickers.map(([name, animal, n], index): Sticker => {
    const task = tasks.find(({ reward }) => reward?.sticker?.name === name)
    return {
      id: index + 1,
      name,
      is_owned: task?.is_completed ?? false,
      owned_image: pictures.pet(animal, n),
      unowned_image: pictures.pet(animal, n),
      requirement_description: task?.name,
    }
  })
  return ok<{ owned_count: number; stickers: Sticker[] }>(call, {
    owned_count: shown.filter(({ is_owned }) => is_owned).length,
    stickers: shown,
  })
})
