import { DAY } from '../times'
import { follows, followersOf, others } from './circles'
import type { Deed } from './deeds'
import type { User } from './users'

/** How often, every how many days, and how many days ago for the last time. */
type Habit = [deed: Deed, times: number, every: number, last?: number]

/** What the people of the sample data did before the service started; today is still to come. */
const HABITS: Record<User['id'], Habit[]> = {
  // 艾米 weighs 奶茶 every week and writes down how it goes.
  1: [
    ['consecutive_check_in', 6, 1],
    ['consecutive_check_in', 42, 3, 9],
    ['pet_knowledge_viewed', 24, 4, 2],
    ['diary_written', 13, 3],
    ['pet_created', 3, 300, 90],
    ['weight_record_created', 26, 7],
    ['vaccine_record_created', 5, 80, 20],
    ['product_order_paid', 4, 30, 4],
  ],
  // 老陈 looks in now and then.
  2: [
    ['consecutive_check_in', 3, 1, 4],
    ['consecutive_check_in', 9, 6, 12],
    ['pet_knowledge_viewed', 5, 12, 5],
    ['pet_created', 1, 1, 80],
    ['weight_record_created', 4, 30, 10],
  ],
  // 小满 has added 团团 and nothing else.
  3: [['pet_created', 1, 1]],
}

/** Everybody else has been around for a while, each for a time of their own. */
const usual = ({ id }: User): Habit[] => [
  ['pet_created', 1, 1, 300],
  ['consecutive_check_in', (id * 37) % 290, 1],
  ['pet_knowledge_viewed', (id * 23) % 140, 2],
]

/** Where somebody stands when the service starts. Who signs up later has done nothing yet. */
export function storyOf(user: User): { deed: Deed; about: string | number; at: number }[] {
  const now = Date.now()
  const habits = HABITS[user.id] ?? (user.joinedAt ? [] : usual(user))
  return [
    ...habits.flatMap(([deed, times, every, last = 1]) =>
      Array.from({ length: times }, (_, index) => last + index * every).map(days => ({
        deed,
        about: `${days} days before`,
        at: now - days * DAY,
      })),
    ),
    ...followersOf(user).map(other => ({
      deed: 'user_follower_gained' as const,
      about: other.id,
      at: Date.parse(others(follows, other).get(user.id)!),
    })),
  ]
}
