/**
 * English texts for the news of a first mech or a New Realm city, and for an alliance's call to
 * join; braces mark places for values.
 */
export const news: Readonly<Record<string, string>> = {
  'news.sys.mech': '🤖 {name} built their first {mk} mech!',
  'news.sys.realm': '🏰 {name} founded a New Realm city!',
  'news.call.row': 'The alliance <b>[{tag}] {name}</b> is calling you to join them.',
  'news.call.join': 'Join',
  'news.call.joined': '🤝 You joined {name}!',
};
