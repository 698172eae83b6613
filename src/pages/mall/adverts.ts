export const advertTypes = [{ value: '1', label: '关联商品广告' }, { value: '2', label: '外部链接广告' }]

/** The pages of the online mall that show adverts. */
export const advertPositions = ['首页轮播广告', '首页展示广告', '商品详情广告', '全部商品广告', '我的页面广告'].map((label, index) => ({ value: String(index + 1), label }))
