import type { LevelInfo } from '../../src/utils/user/level'
import { area, caller, ok, signedIn } from '../http'
import { gainsOf, ladder, levelOf } from './ladder'

export const levels = area()

levels.get('/user-level/info', signedIn, call => ok<LevelInfo>(call, levelOf(caller(call))))

levels.get('/user-level/configs', call =>
  ok(
    call,
    ladder.map(({ level, name, from, icon, colours: [text, ground] }) => ({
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
  const [page, limit] = [Number(call.req.query('page')) || 1, Math.min(50, Number(call.req.query('limit')) || 20)]
  const records = gainsOf(caller(call)).map(({ at, ...gain }, index) => ({
    id: index + 1,
    ...gain,
    created_at: new Date(at).toISOString(),
  }))
  return ok(call, { records: records.slice((page - 1) * limit, page * limit) })
})
