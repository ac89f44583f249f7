#pragma once

// What a cache holds for a key. When it holds nothing, `make` works it out, and nothing is kept if that fails.
template <class Map, class Make>
const typename Map::mapped_type& GetOrMake(Map& cache, const typename Map::key_type& key, const Make& make) {
  if (auto found = cache.find(key); found != cache.end()) return found->second;
  return cache.emplace(key, make()).first->second;
}
