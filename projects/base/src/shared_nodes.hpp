// Trees of nodes that count their owners. A node has `owners` and a pointer `next`, which is used only here.
#pragma once

#include <utility>

// Takes one owner from a node. Without owners it is deleted, and so is whatever only it held. That goes without
// recursion, however deep the tree: such nodes wait in a chain. `release_parts(node, release)` hands the nodes that a
// node holds to `release`, and leaves none in it.
template <class Node, class ReleaseParts>
void drop_shared_node(Node* root, ReleaseParts release_parts) {
  Node* dying = nullptr;
  const auto release = [&dying](Node* node) {
    if (!node || --node->owners > 0) return;
    node->next = dying;
    dying = node;
  };
  release(root);
  while (dying) {
    Node* node = std::exchange(dying, dying->next);
    release_parts(*node, release);
    delete node;
  }
}
