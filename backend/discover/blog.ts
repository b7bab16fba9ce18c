import { Hono } from 'hono'
import { html } from 'hono/html'

import type { BlogArticle } from '../../src/pages/blog/index.vue'
import { page } from '../app/web-page'
import { area, ok } from '../http'
import { pictures } from '../pictures'
import { DAY } from '../times'

const ARTICLES: [slug: string, title: string, text: string][] = [
  [
    'cat-water',
    '猫不爱喝水？先把碗挪个地方',
    '猫不喜欢在饭碗旁边喝水。把水碗放到它路过的地方，换成宽口的浅碗，每天换两次水，多数猫会自己多喝几口。',
  ],
  ['corgi-back', '柯基的背，比你想的更脆弱', '腿短背长，跳下沙发时腰椎受力最大。放一个小台阶，控制体重，抱起来时托住屁股。'],
  ['rabbit-hay', '兔子的一天，是从干草开始的', '干草占食物的八成，蔬菜一成，颗粒粮不到一成。牙齿一直在长，嚼草就是它的牙医。'],
  ['vaccine-order', '第一针打什么：幼宠疫苗顺序', '六到八周开始，每隔三到四周一针，十六周后补最后一针。狂犬在三月龄以后，一年后加强。'],
  ['slow-weight', '减重要慢：每周百分之一', '猫饿过头会伤肝。先算出每天的热量，减掉一成，四周后再看体重。急不来，半年也正常。'],
  ['summer-walk', '夏天遛狗，先用手背试地面', '手背放五秒，烫手就别出门。早晚走，带水，鼻子短的狗更怕热。'],
  ['first-night', '领养回家的第一晚', '给它一个小房间、一张有味道的毯子和一碗水。别急着抱，躲起来是它在认识你。'],
  ['nail-clip', '剪指甲不流血的三个办法', '对着光找血线，一次只剪一点，剪完马上给零食。剪不完就明天继续。'],
  ['bird-talk', '鹦鹉学说话，先学安静', '每天固定的时间，同一句话说十遍。它学得最快的，往往是你最不想让它学的。'],
  ['travel-cat', '带猫出门：从让它爱上猫包开始', '提前两周把猫包放在客厅，里面放毯子和零食。出门前四小时不喂饭。'],
  ['old-dog', '老狗的小床，要厚一点', '关节开始疼的狗不会说，只会起得慢。厚垫子、防滑地毯和短一点的散步，就是照顾。'],
]

const articles = ARTICLES.map(([slug, title, summary], index) => ({
  id: index + 1,
  title,
  slug,
  summary,
  cover_image: pictures.scene((['cat', 'corgi', 'rabbit', 'grey-cat', 'white-dog'] as const)[index % 5]!, index + 2),
  published_at: new Date(Date.now() - (index * 4 + 1) * DAY).toISOString(),
}))

export const blog = area()

blog.get('/blog/posts', call => {
  const { keyword = '', page: asked, pageSize } = call.req.query()
  const found = articles.filter(({ title, summary }) => `${title}${summary}`.includes(keyword.trim()))
  const size = Math.min(50, Math.max(1, Number(pageSize) || 10))
  const current = Math.max(1, Number(asked) || 1)
  const items = found.slice((current - 1) * size, current * size)
  return ok<{ items: BlogArticle[]; pagination: object }>(call, {
    items,
    pagination: { page: current, pages: Math.ceil(found.length / size), total: found.length },
  })
})

/** The articles as the web site shows them. */
export const blogPages = new Hono()
blogPages.get('/blog/:slug', (call, next) => {
  const article = articles.find(({ slug }) => slug === call.req.param('slug'))
  return article ? call.html(page(article.title, html`<p>${article.summary}</p>`)) : next()
})
