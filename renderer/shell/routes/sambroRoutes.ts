import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { isEdition } from '@/session/edition'
import { signInRoute } from './signInRoute'

const Login = () => import('@/session/signIn/Login.vue')
const SambroLogin = () => import('@/administration/public-edition/SambroLogin.vue')

const USER_MANAGEMENT: RouteMeta = { feature: 'enableSambroUserManagement', menuActiveIndex: '/sambroUserManagement' }

/** The routes of the public edition's route set. They win over common routes of the same name. */
export const sambroRoutes: readonly RouteRecordRaw[] = [
  signInRoute('/login', 'login', () => (isEdition('NORU') ? Login() : SambroLogin())),
  signInRoute('/account-login', 'accountLogin', Login),
  {
    path: '/sambroUserManagement',
    name: 'sambroUserManagement',
    component: () => import('@/administration/public-edition/SambroUserManagement.vue'),
    redirect: { name: 'sambroUserList' },
    meta: USER_MANAGEMENT,
    children: [
      {
        path: 'userList',
        name: 'sambroUserList',
        component: () => import('@/administration/public-edition/UserList.vue'),
        meta: USER_MANAGEMENT,
      },
    ],
  },
  {
    path: '/sambroUserFiles/:uid',
    name: 'sambroUserFiles',
    component: () => import('@/administration/public-edition/SambroUserFiles.vue'),
    props: true,
    meta: USER_MANAGEMENT,
  },
]
