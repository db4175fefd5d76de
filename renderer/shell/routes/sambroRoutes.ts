import type { RouteRecordRaw } from 'vue-router'
import { isEdition } from '@/session/edition'
import { signInRoute } from './signInRoute'

const Login = () => import('@/session/signIn/Login.vue')
const SambroLogin = () => import('@/administration/public-edition/SambroLogin.vue')

/** The routes of the public edition's route set. They win over common routes of the same name. */
export const sambroRoutes: readonly RouteRecordRaw[] = [
  signInRoute('/login', 'login', () => (isEdition('NORU') ? Login() : SambroLogin())),
  signInRoute('/account-login', 'accountLogin', Login),
  {
    path: '/sambroUserManagement',
    name: 'sambroUserManagement',
    component: () => import('@/administration/public-edition/SambroUserManagement.vue'),
    redirect: { name: 'sambroUserList' },
    meta: { feature: 'enableSambroUserManagement' },
    children: [
      {
        path: 'userList',
        name: 'sambroUserList',
        component: () => import('@/administration/public-edition/UserList.vue'),
        meta: { feature: 'enableSambroUserManagement' },
      },
    ],
  },
  {
    path: '/sambroUserFiles/:uid',
    name: 'sambroUserFiles',
    component: () => import('@/administration/public-edition/SambroUserFiles.vue'),
    props: true,
    meta: { feature: 'enableSambroUserManagement' },
  },
]
