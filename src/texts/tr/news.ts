/**
 * Turkish news and alliance calls. The ending falls on 'ittifakına' instead of {name}, so it needs
 * no fitting to the name.
 */
export const news: Readonly<Record<string, string>> = {
  'news.sys.mech': '🤖 {name} ilk {mk} robotunu üretti!',
  'news.sys.realm': '🏰 {name} Yeni Diyar’ı kurdu!',
  'news.call.row': '<b>[{tag}] {name}</b> ittifakı seni aralarına çağırıyor.',
  'news.call.join': 'Katıl',
  'news.call.joined': '🤝 {name} ittifakına katıldın!',
};
