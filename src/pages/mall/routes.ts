import type { RouteRecordRaw } from 'vue-router'

// Both malls have the same pages.
const points = { props: { name: 'jfmall' }, about: '积分商城' }
const online = { props: { name: 'wxmall' }, about: '微信商城' }

const page = (path: string, name: string, title: string, component: RouteRecordRaw['component'], { props, about }: typeof points): RouteRecordRaw =>
  ({ path, name, component, props, meta: { title, about } } as RouteRecordRaw)

const adverts = () => import('./AdvertList.vue')
const advertEditor = () => import('./AdvertEditor.vue')
const settings = () => import('./MallSettings.vue')

export const mallPages: RouteRecordRaw[] = [
  page('/jfmall/jfmallAd', 'jfmallAd', '积分商城广告', adverts, points),
  page('/jfmall/addJfmallAdData', 'addJfmallAdData', '积分商城广告管理', advertEditor, points),
  page('/jfmall/setting', 'jfmallSetting', '积分商城基础设置', settings, points),
  page('/wxmall/wxmallAd', 'wxmallAd', '微信商城广告', adverts, online),
  page('/wxmall/addWxmallAdData', 'addwxmallAdData', '微信商城广告管理', advertEditor, online),
  page('/wxmall/setting', 'wxmallSetting', '微信商城基础设置', settings, online),
]
