// Owns the nodes of one scene. Ids count up from 0, so a group's children, which go in first, have lower ids than it.
#pragma once

#include <utility>
#include <vector>

#include "kestil-scene/src/node.hpp"

namespace kestil_scene {

class SceneArena {
 public:
  kestil_types::NodeId insert(NodeKind kind) {
    const kestil_types::NodeId id{nodes_.size()};
    nodes_.push_back({std::move(kind), id});
    return id;
  }
  kestil_types::NodeId insert_group(std::vector<NodeKind> children) {
    Group group;
    for (NodeKind& child : children) group.children.push_back(insert(std::move(child)));
    return insert(std::move(group));
  }
  // Nothing for an id that wasn't given out.
  const SceneNode* get(kestil_types::NodeId id) const { return id.value < nodes_.size() ? &nodes_[id.value] : nullptr; }
  const std::vector<SceneNode>& nodes() const { return nodes_; }

 private:
  std::vector<SceneNode> nodes_;
};

}  // namespace kestil_scene
