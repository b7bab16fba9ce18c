import { mayAct } from '@/utils/page/sign-in'

/** True for a signed-in user; a guest is told why the sign-in opens. */
export const mayActOrSignIn = () => mayAct('请先登录', 150)
