import { bus } from '@/phone'
import { onAppEvent } from '@/utils/page/events'

/** What the signed-in user has just decided about somebody. */
interface Relation {
  id: number
  is_followed?: boolean
  is_blocked?: boolean
}

const CHANGED = 'user:relation-changed'

export const tellRelation = (id: number | string, relation: Omit<Relation, 'id'>) =>
  bus.emit(CHANGED, { ...relation, id: Number(id) } satisfies Relation)

/** For every open page that shows somebody, whichever page it was decided on. */
export const onRelationChange = (listener: (relation: Relation) => unknown) =>
  onAppEvent(CHANGED, relation => listener(relation as Relation))
