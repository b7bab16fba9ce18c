import type { Sample } from './samples'

const diary = (ago: Sample['ago'], pet: string, text: string, ...pictures: string[]): Sample => ({
  by: 1,
  ago,
  pet,
  text,
  pictures,
  visibility: 'private',
})

/** What 艾米 keeps to herself: mostly how 奶茶 loses weight. */
export const diaries: Sample[] = [
  diary('3d', '奶茶', '5.85。\n上周 5.9，上个月 6.0。它今天自己跳上了洗衣机，然后假装一直都会。', 'kitchen'),
  diary('1d', '豆包', '驱虫过期两天了，我忘的，不是它忘的。明天补。'),
  diary('4d', '小灰', '小灰第一次在我睡着以后上床。我醒着，没敢动。', 'asleep 1 小灰'),
  diary('6d', '奶茶', '试了鸡胸肉配南瓜，它把南瓜留在碗边，摆成一圈。', 'kitchen 2'),
  diary('9d', '豆包', '公园。老陈带了飞盘，面包接住一次，豆包接住零次，豆包比较高兴。', 'meadow', 'picnic'),
  diary('11d', '奶茶', '邻居问它怎么瘦了。奶茶在旁边坐得很直。'),
  diary('14d', '奶茶', '出差回来，老陈交接：奶茶偷吃了半根火腿肠，供认不讳。秤上多了 0.1，我们都没说话。', 'sofa'),
  diary('17d', '小灰', '打雷。小灰躲进衣柜，奶茶走过去坐在柜子门口，坐到雷停。', 'rain 1 小灰', 'closeUp'),
  diary('20d', '豆包', '第一次自己下楼梯，六级，用了两分钟，中间休息一次。', 'leaves'),
  diary('23d', '奶茶', '换粮第十天，没有软便，没有抗议，只有眼神。'),
  diary('26d', '小灰', '领养一周年。给救助站寄了一箱罐头，小灰在箱子里睡了一觉才肯让我封上。', 'parcel 1 小灰', 'birthday 1 小灰'),
  diary('31d', '奶茶', '6.0 整。拍照留念，它不看镜头，看冰箱。', 'kitchen 3'),
  diary('38d', '豆包', '洗澡。浴室赢了。', 'bath'),
]
