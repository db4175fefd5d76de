import type { RouteRecordRaw } from 'vue-router'
import { isEdition } from '@/session/edition'
import { signInRoute } from './signInRoute'

const Login = () => import('@/session/signIn/Login.vue')
const SambroLogin = () => import('@/administration/public-edition/SambroLogin.vue')

/** The routes of the public edition's route set. They win over common routes of the same name. */
export const sambroRoutes: readonly RouteRecordRaw[] = [
  signInRoute('/login', 'login', () => (isEdition('NORU') ? Login() : SambroLogin())),
  signInRoute('/account-login', 'accountLogin', Login),
]
