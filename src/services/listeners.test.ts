/*
 * Tells one piece of news to listeners of which one throws and another is ended midway, and
 * expects the remaining ones to hear it.
 */
import { createListeners } from './listeners';

test('neither a fault nor an end on the way keeps the news from the others', () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const news = createListeners<[string]>();
  const heard: string[] = [];
  const ends: (() => void)[] = [];
  news.add(() => {
    throw new Error('broken');
  });
  news.add((word) => {
    heard.push(`first ${word}`);
    for (const end of ends) end();
  });
  // The first listener ends this one before its turn comes.
  ends.push(news.add((word) => heard.push(`ended ${word}`)));
  news.add((word) => heard.push(`last ${word}`));
  news.tell('yes');
  expect(heard).toEqual(['first yes', 'last yes']);
});
