import type { LevelConfig } from '../../src/pages/user/level/ladder'
import type { ExperienceRecord } from '../../src/pages/user/level/records'
import type { LevelInfo } from '../../src/utils/user/level'
import { area, caller, ok, pageOf, signedIn } from '../http'
import { gainsOf, ladder, levelOf } from './ladder'

export const levels = area()

levels.get('/user-level/info', signedIn, call => ok<LevelInfo>(call, levelOf(caller(call))))

levels.get('/user-level/configs', call =>
  ok<LevelConfig[]>(
    call,
    ladder.map(({ level, name, from, icon, colours: [text, ground] }): LevelConfig => ({
      id: level,
      level,
      level_name: name,
      required_experience: from,
      icon,
      title_text_color: text,
      title_bg_color: ground,
    })),
  ),
)

levels.get('/user-level/experience-records', signedIn, call => {
  const records = gainsOf(caller(call)).map(({ at, ...gain }, index, all): ExperienceRecord => ({
    // The newest stands first: an id goes by the oldest, or the next gain would change them all.
    id: all.length - index,
    ...gain,
    created_at: new Date(at).toISOString(),
  }))
  return ok<{ records: ExperienceRecord[] }>(call, { records: pageOf(call, records, 50).items })
})
